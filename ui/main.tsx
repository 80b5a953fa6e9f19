/*
 * Starts the renderer: styles are loaded, the page is prepared, the cached brand palette is
 * applied, and only then is React mounted with the access screen as its single entry.
 */
import '../assets/styles/tokens.css'
import '../assets/styles/kit.css'
import '../assets/styles/shell.css'
import { Suspense } from 'react'
import { createRoot } from 'react-dom/client'
import { HashRouter } from 'react-router'
import { AccountAccessScreen } from './access/gates/AccountAccessScreen'
import { applyBrandPalette } from './shell/appearance/apply'
import { loadBrandingCache } from './shell/appearance/branding'
import { ModuleLoadingFallback } from './shell/boot/ModuleLoadingFallback'
import { preparePage } from './shell/boot/prepare-page'
import { RendererErrorBoundary } from './shell/boot/RendererErrorBoundary'

preparePage()
// The shop's own colours from the first picture on.
applyBrandPalette(loadBrandingCache())

// The error boundary stands outside Suspense, so a lazily loaded part that fails to load is caught
// as well.
createRoot(document.getElementById('root')!).render(
  <RendererErrorBoundary>
    <Suspense fallback={<ModuleLoadingFallback />}>
      <HashRouter>
        <AccountAccessScreen />
      </HashRouter>
    </Suspense>
  </RendererErrorBoundary>,
)
