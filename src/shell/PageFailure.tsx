/** Stands in for a page that did not load or broke; the frame around it goes on working. */
export function PageFailure() {
  return (
    <div className="page-shell loading-page">
      <div className="list-state" role="alert">
        <p>Не удалось открыть страницу.</p>
        <button type="button" className="btn-ghost" onClick={() => window.location.reload()}>
          Обновить
        </button>
      </div>
    </div>
  );
}
