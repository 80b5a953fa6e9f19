import './brand-watermark.css'
import type { Branding } from './branding'

const text = (value: unknown) => String(value ?? '').trim()

/** The company's sign in the paper, so faint that it disturbs nothing. Where it is switched off there is nothing. */
export function BrandWatermark({ branding }: { branding: Branding }) {
  if (!branding.showWatermark) return null
  const contacts = [branding.whatsapp, branding.instagram, branding.facebook, branding.tiktok].map(text).filter(Boolean)
  return (
    <div className="brand-watermark" aria-hidden="true">
      {branding.logoUrl && <img src={branding.logoUrl} alt="" />}
      <b>{branding.pdvName || branding.tradeName}</b>
      {/* A number and two networks: more would be read instead of seen. */}
      {branding.showSocials && contacts.length > 0 && <small>{contacts.slice(0, 3).join(' • ')}</small>}
    </div>
  )
}
