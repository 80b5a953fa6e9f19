import {
  CreditCard,
  Database,
  Monitor,
  NotebookPen,
  Palette,
  ShoppingCart,
  SlidersHorizontal,
  Store,
} from 'lucide-react'
import type { SettingsSection } from '../shell/settings/SettingsNavigation'

/** The areas of the settings, in the order in which they stand beside the fields. */
export const settingsAreas = [
  { id: 'modules', title: 'PDV', Icon: ShoppingCart, description: 'Frente de caixa única e recursos locais' },
  { id: 'company', title: 'Empresa', Icon: Store, description: 'Dados, endereço e impostos' },
  { id: 'branding', title: 'Aparência', Icon: Palette, description: 'Logo, tema, cores e densidade' },
  { id: 'payments', title: 'Pagamentos', Icon: CreditCard, description: 'Pix e formas de recebimento' },
  { id: 'operation', title: 'Operação', Icon: SlidersHorizontal, description: 'Caixa, estoque e automações' },
  { id: 'credit', title: 'Fiado', Icon: NotebookPen, description: 'Prazo, juros e lembretes' },
  { id: 'data', title: 'Dados', Icon: Database, description: 'Limpeza protegida e períodos' },
  { id: 'system', title: 'Sistema', Icon: Monitor, description: 'Atualização, suporte e backup' },
] as const satisfies readonly SettingsSection[]

export type SettingsAreaId = (typeof settingsAreas)[number]['id']
