/*
 * Lays out the selling screen: a top bar, the catalog with the till inside it, the cart, the sums
 * and the payment keys, with dialogs above them. Shop and operator data come from the shell, while
 * the layout and the open payment come from the point-of-sale state. The payment parts are taken
 * from checkoutPort instead of being imported here, so the screen also renders when that port has
 * none to give.
 */
import '../../assets/styles/pos.css'
import { Menu } from 'lucide-react'
import { useState } from 'react'
import { isLoggedOwnerAdmin, operatorHasPermission } from '../../common/people/roles'
import { AssistantButton } from '../help/assistant/AssistantButton'
import { IconButton } from '../shell/kit/buttons/IconButton'
import { notify } from '../shell/kit/notices/notify'
import { openLayer } from '../shell/layout/layer'
import { ShellActions } from '../shell/layout/ShellActions'
import { useShell } from '../shell/layout/shell'
import { registerName, shopName } from '../shell/layout/titles'
import { UpdatePanel } from '../updates/UpdateNotice'
import { checkoutPort } from './checkout-port'
import { focusSearch, pressFromSearch } from './focus-search'
import { CatalogLookup } from './lookup/CatalogLookup'
import { ProductQuestion } from './questions/ProductQuestion'
import { useTill } from './running/use-till'
import { AppearanceDialog } from './screen/AppearanceDialog'
import { Cart } from './screen/Cart'
import { Catalog } from './screen/Catalog'
import { PayCorner, PayKeys, Sums } from './screen/PayCorner'
import { TabBar } from './screen/TabBar'
import { Till } from './screen/Till'
import { usePos } from './state'

/** The screen at which a cashier spends the day. */
export function PosScreen() {
  const { branding, shortcuts, operator, managedTerminal, cash } = useShell(
    'branding',
    'shortcuts',
    'operator',
    'managedTerminal',
    'cash',
  )
  // Used as a class name on the outermost element, so the chosen display model takes effect
  // through the stylesheet.
  const layout = usePos(state => state.display.model)
  const paying = usePos(state => state.checkoutOpen)
  // One value for both dialogs means that lookup and appearance cannot be open together. The
  // payment panel and the product question do not depend on it.
  const [layer, setLayer] = useState<'lookup' | 'appearance' | null>(null)
  // Called for what it does, as nothing is returned to use here. Being a hook, it must stay above
  // any conditional return.
  useTill()

  // The parts may be missing, so each is checked before it is rendered, and a null runAction is
  // turned into undefined for the cart. The capital letters matter: JSX would take a lowercase
  // name for an HTML tag.
  const { Panel, Dialogs, LeftPaper, runAction } = checkoutPort
  const close = () => setLayer(null)
  // A managed terminal refuses changes whoever is logged in. Elsewhere, choosing in the catalog
  // takes the 'products' permission, while editing from the lookup and changing the company's
  // appearance take the owner admin.
  return (
    <div className={`pos pos-page-v7 ${layout}`}>
      <header className="bar">
        {/* The menu gives the focus back to where it was. */}
        <IconButton icon={Menu} label="Abrir menu" onMouseDown={pressFromSearch} onClick={() => openLayer('menu')} />
        <p className="two">
          <strong>{shopName(branding)}</strong>
          <small className="quiet">{registerName(branding)}</small>
        </p>
        <TabBar shortcut={shortcuts.new_sale} />
        {LeftPaper && <LeftPaper />}
        <UpdatePanel notify={notify} onDone={focusSearch} compact />
        <ShellActions>
          <AssistantButton />
        </ShellActions>
      </header>
      <Catalog
        keys={shortcuts}
        mayChoose={!managedTerminal && operatorHasPermission(operator, 'products')}
        onLookup={() => setLayer('lookup')}
      >
        <Till onAppearance={() => setLayer('appearance')} />
      </Catalog>
      <Cart keys={shortcuts} onAction={runAction ?? undefined} />
      <Sums />
      <PayKeys keys={shortcuts} />
      <PayCorner keys={shortcuts} onOpenCash={cash.openDialog} />

      <ProductQuestion />
      {layer === 'lookup' && (
        <CatalogLookup mayEdit={!managedTerminal && isLoggedOwnerAdmin(operator)} onClose={close} />
      )}
      {layer === 'appearance' && (
        <AppearanceDialog canEditCompany={!managedTerminal && isLoggedOwnerAdmin(operator)} onClose={close} />
      )}
      {paying && Panel && <Panel />}
      {/* After the payment: when both open in the same moment, what lies on top has the keys. */}
      {Dialogs && <Dialogs />}
    </div>
  )
}
