/** A page that has nothing to show yet but its name. */
export function EmptyPage({ title }: { title: string }) {
  return (
    <main className="page-shell">
      <h1 className="page-title">{title}</h1>
    </main>
  );
}
