/** Says that a place is being filled. */
export function Loading({ title = 'Carregando…', text }: { title?: string; text?: string }) {
  return (
    <section className="empty" role="status" aria-live="polite">
      <progress aria-label={title} />
      <b>{title}</b>
      {text && <p>{text}</p>}
    </section>
  )
}
