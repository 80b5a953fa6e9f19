/** Stands in for a screen whose code is still on its way. */
export function RouteLoadingState() {
  return (
    <section className="empty" role="status" aria-live="polite">
      <progress aria-label="Abrindo tela" />
      <b>Abrindo tela…</b>
      <p className="quiet">O menu continua disponível.</p>
    </section>
  )
}
