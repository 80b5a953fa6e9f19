import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../shell/kit/buttons/Icon'
import { MenuEntry } from '../shell/kit/choices/MenuEntry'
import { Head } from '../shell/kit/figures/Head'
import { type StoreSection, storefrontStudioSections } from '../shell/words/orders/storefront'
import { formPanels, ownPanels } from './areas'
import { kindNameOf, type StoreKind } from './form'

export type Area = (typeof storefrontStudioSections)[number]

/** A store that sells online is one, whatever else it does. */
const isFor = ({ delivery, online }: StoreKind): Record<'delivery' | 'online' | 'checkout', boolean> => ({
  delivery: delivery && !online,
  online: online && !delivery,
  checkout: delivery || online,
})

export const areasOf = (kind: StoreKind): Area[] =>
  storefrontStudioSections.filter(
    area => (formPanels[area.key] ?? ownPanels[area.key]) && (!('kind' in area) || isFor(kind)[area.kind]),
  )

export const titleOf = ({ key, label }: Area, { delivery, online }: StoreKind): string => {
  if (key !== 'models') return label
  return online ? 'Design da Loja Online' : delivery ? 'Design do Delivery' : label
}
export const hintOf = ({ key, hint }: Area, { online }: StoreKind): string =>
  key === 'payments' && online ? 'Checkout e contas da empresa' : hint

const storeTitles = {
  online: ['Loja Online', 'Loja Online, pagamentos, fretes e pedidos integrados ao PDV.'],
  delivery: ['Delivery e marketplaces', 'Catálogo, pagamentos, cozinha e entregas da sua empresa.'],
  catalog: ['Catálogo e WhatsApp', 'Sua vitrine online com pedidos enviados pelo WhatsApp.'],
} as const

/** The areas of the store, and what concerns all of it. */
export function StoreSectionNav({
  section,
  onSelect,
  kind,
  created,
  children,
}: {
  section: StoreSection
  onSelect(section: StoreSection): void
  kind: StoreKind
  created: boolean
  children: ReactNode
}) {
  const areas = areasOf(kind)
  const [title, text] = storeTitles[kindNameOf(kind)]
  return (
    <nav className="index store-areas" aria-label="Configurações do catálogo">
      <Head above="CONFIGURAÇÕES DA SUA LOJA" title={title} below={text} />
      <select
        className="input store-picker"
        aria-label="Área do catálogo"
        value={section}
        onChange={event => onSelect(event.target.value as StoreSection)}
      >
        {areas.map(area => (
          <option key={area.key} value={area.key}>
            {titleOf(area, kind)}
          </option>
        ))}
      </select>
      <div className="menu">
        {areas.map(area => (
          <MenuEntry
            key={area.key}
            icon={area.Icon}
            small={hintOf(area, kind)}
            aria-current={area.key === section ? 'page' : undefined}
            onClick={() => onSelect(area.key)}
          >
            <span className="store-area">
              {titleOf(area, kind)}
              {area.key === 'overview' && created && <Icon of={Check} />}
            </span>
          </MenuEntry>
        ))}
      </div>
      <div className="store-buttons">{children}</div>
    </nav>
  )
}
