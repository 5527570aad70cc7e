/** What stands beside the list while no dialog is open. */
export function DMHomePage() {
  return (
    <section className="panel dm-center">
      <h1 className="section-title">Сообщения</h1>
    </section>
  );
}
