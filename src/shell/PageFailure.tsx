/** Shown in place of a page that could not be loaded or failed. */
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
