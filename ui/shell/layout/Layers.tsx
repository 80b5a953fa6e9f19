import { useState } from 'react'
import type { OperatorView } from '../../../common/people/operator'
import { notify } from '../kit/notices/notify'
import { usePageEvent } from '../page-events'
import { CashSessionDialog } from '../routes'
import { CompanyDialog } from './dialogs/CompanyDialog'
import { ProfileDialog } from './dialogs/ProfileDialog'
import { closeLayer, useLayer } from './layer'
import { MenuDrawer } from './menu/MenuDrawer'
import { NoticeCentre } from './notices/NoticeCentre'
import type { useNotices } from './notices/use-notices'
import { useShell } from './shell'

/** The menu stands inside the frame, beside the quick functions. */
export function OpenMenu() {
  const open = useLayer(layer => layer.open === 'menu')
  return open && <MenuDrawer onClose={closeLayer} />
}

type Props = { notices: ReturnType<typeof useNotices>; onOperator(operator: OperatorView): void }

/** What lies over every screen when it is called for. */
export function Layers({ notices, onOperator }: Props) {
  const layer = useLayer(({ open }) => open)
  const { operator, cash } = useShell('operator', 'cash')
  const [narrowWindow] = useState(() => matchMedia('(width < 1120px)'))
  usePageEvent('change', () => layer === 'notices' && closeLayer(), narrowWindow)

  if (layer === 'notices') return <NoticeCentre notices={notices.list} onClear={notices.clear} onClose={closeLayer} />
  if (layer === 'profile') return <ProfileDialog operator={operator} onClose={closeLayer} onSaved={onOperator} />
  if (layer === 'companies') return <CompanyDialog onClose={closeLayer} />
  if (layer === 'cash' && CashSessionDialog)
    return (
      <CashSessionDialog
        status={cash.status}
        operator={operator}
        notify={notify}
        onChanged={cash.refresh}
        onClose={closeLayer}
      />
    )
  return null
}
