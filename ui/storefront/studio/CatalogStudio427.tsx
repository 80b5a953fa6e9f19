import './studio.css'
import { StoreMediaEditor } from '../panels/media/StoreMediaEditor'
import { LookEditor } from './LookEditor'
import { StorePreview } from './preview/StorePreview'
import { ReceivingHours } from './ReceivingHours'

/** How the store looks, with a picture of it beside the fields, or when it takes orders. */
export default function CatalogStudio({ section }: { section: 'models' | 'hours' }) {
  if (section === 'hours') return <ReceivingHours />
  return (
    <>
      <div className="store-studio">
        <LookEditor />
        <StorePreview />
      </div>
      <StoreMediaEditor />
    </>
  )
}
