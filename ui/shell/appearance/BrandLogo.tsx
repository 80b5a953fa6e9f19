/*
 * Shows the shop's logo with its name and place, and falls back step by step where branding has
 * gaps.
 */
import './brand-logo.css'
import { useState } from 'react'
import { shopName } from '../layout/titles'
import { useBranding } from './use-branding'

const ownIcon = './favicon.svg'

/** The shop's sign: its logo, its name and which store and register this is. */
export function BrandLogo({ compact = false }: { compact?: boolean }) {
  const branding = useBranding()
  // Keeps the address that failed rather than a flag, so a new logo is tried again by itself. If
  // the own icon fails too, the state stays the same and nothing loops.
  const [broken, setBroken] = useState('')
  const name = shopName(branding)
  const place = [
    branding.companyCode && `Loja #${branding.companyCode}`,
    branding.registerCode && `Caixa ${branding.registerCode}`,
  ]
  const logo = branding.logoUrl || branding.faviconUrl || ownIcon

  return (
    <div className={compact ? 'quorvo-logo compact' : 'quorvo-logo'} data-brand-name={name}>
      <img src={logo === broken ? ownIcon : logo} alt={name} onError={() => setBroken(logo)} />
      {!compact && (
        <span className="two">
          <b title={name}>{name}</b>
          <small>
            {place.filter(Boolean).join(' • ') ||
              branding.tagline ||
              'Seu comércio no Windows, com sincronização segura.'}
          </small>
        </span>
      )}
    </div>
  )
}
