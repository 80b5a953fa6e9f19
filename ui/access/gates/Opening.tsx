import { BrandLogo } from '../../shell/appearance/BrandLogo'

/** The whole page while it is not known yet what to show. */
export function Opening({ title, text }: { title: string; text: string }) {
  return (
    <main className="empty whole-page" role="status">
      <BrandLogo compact />
      <b>{title}</b>
      <p className="quiet">{text}</p>
      <progress aria-label={title} />
    </main>
  )
}
