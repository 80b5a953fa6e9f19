/*
 * Opens one lazily loaded studio at two different sections.
 */
import { lazy } from 'react'

const CatalogStudio = lazy(() => import('./CatalogStudio427'))

export const StoreLook = () => <CatalogStudio section="models" />
export const StoreHours = () => <CatalogStudio section="hours" />
