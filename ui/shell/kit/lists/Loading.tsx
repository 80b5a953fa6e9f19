/** Says that a place is being filled. The words come after a moment, so that a quick answer does not flicker. */
export function Loading({ title = 'Carregando…', text }: { title?: string; text?: string }) {
  return (
    <section className="empty loading" role="status" aria-live="polite">
      <progress aria-label={title} />
      <b>{title}</b>
      {text && <p>{text}</p>}
    </section>
  )
}
