import { CloudDownload } from 'lucide-react'
import { BrandLogo } from '../../shell/appearance/BrandLogo'
import { Icon } from '../../shell/kit/buttons/Icon'
import { type LoginSync, loginProgress } from './login-progress'

/** Covers the page while the company's data are on their way. */
export function LoginProgress({ sync, fallback }: { sync: LoginSync | null; fallback: string }) {
  const { bar, detail, footer } = loginProgress(sync ?? {})
  return (
    <main className="empty whole-page" role="status" aria-live="polite">
      <BrandLogo compact />
      <Icon of={CloudDownload} />
      <b>{sync?.message || fallback}</b>
      <p className="quiet">{detail}</p>
      <progress max={100} value={bar} aria-label={`${bar}%`} />
      <small className="quiet">{footer}</small>
    </main>
  )
}
