/*
 * Mounts the gallery with its styles in the page's root element; without that element React
 * throws.
 */
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import '../../../../assets/styles/tokens.css'
import '../../../../assets/styles/kit.css'
import './gallery.css'
import { Gallery } from './Gallery'

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Gallery />
  </StrictMode>,
)
