import './look-options.css'
import { useEffect, useState } from 'react'
import { rendererApi } from '../client'
import { applyBrandPalette } from './apply'
import { type Branding, loadBrandingCache, saveBrandingCache } from './branding'

/** The company's branding, kept current; the page takes on its colours at once. */
export function useBranding(): Branding {
  const [branding, setBranding] = useState(loadBrandingCache)

  useEffect(() => {
    let asking = true
    const take = (record: Partial<Branding> | null | undefined) => {
      if (!record?.tradeName && !record?.pdvName) return
      const next = saveBrandingCache(record)
      setBranding(next)
      applyBrandPalette(next)
      if (next.faviconUrl) setPageIcon(next.faviconUrl)
    }
    const stop = rendererApi.on('branding:changed', record => {
      // Newer than whatever is still being asked.
      asking = false
      take(record)
    })
    rendererApi.invoke('branding:get').then(
      record => asking && take(record),
      () => {
        // The look of the last visit stays.
      },
    )
    return () => {
      asking = false
      stop()
    }
  }, [])

  return branding
}

function setPageIcon(address: string): void {
  let link = document.querySelector<HTMLLinkElement>('link[rel~="icon"]')
  if (!link) {
    link = document.createElement('link')
    link.rel = 'icon'
    document.head.append(link)
  }
  link.href = address
}
