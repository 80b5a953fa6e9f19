/** Stands in for the whole page while a part of it is on its way. */
export function ModuleLoadingFallback() {
  return (
    <div className="empty whole-page" role="status" aria-live="polite">
      <progress aria-hidden="true" />
      <b>Abrindo módulo…</b>
    </div>
  )
}
