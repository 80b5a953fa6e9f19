import type { ComponentType } from 'react'
import { type CashSessionDialogProps, CashSessionDialog as SessionDialog } from '../cash/CashSessionDialog'
import { Home } from '../dashboard/Home'
import { FirstRunTour as Tour } from '../help/tutorials/FirstRunTour'
import { openScreen } from './boot/open-screen'

const PosScreen = openScreen(async () => (await import('../checkout/register')).PosScreen)

const CashScreen = openScreen(async () => (await import('../cash/CashScreen')).CashScreen)

const ProductsScreen = openScreen(async () => (await import('../catalog/products/ProductsScreen')).ProductsScreen)

const CategoriesScreen = openScreen(
  async () => (await import('../catalog/categories/CategoriesScreen')).CategoriesScreen,
)

const CustomersScreen = openScreen(async () => (await import('../customers/CustomersScreen')).CustomersScreen)

const SalesScreen = openScreen(async () => (await import('../sales/SalesScreen')).SalesScreen)

const PurchaseListScreen = openScreen(
  async () => (await import('../stock/purchase-list/PurchaseListScreen')).PurchaseListScreen,
)

const SuppliersScreen = openScreen(async () => (await import('../suppliers/Suppliers')).SuppliersScreen)

const QuotesScreen = openScreen(async () => (await import('../quotes/QuotesScreen')).QuotesScreen)

const CostsWastePage = openScreen(async () => (await import('../finance/costs/CostsWastePage')).CostsWastePage)

const ReturnsScreen = openScreen(async () => (await import('../returns/ReturnsScreen')).ReturnsScreen)

const CreditScreen = openScreen(async () => (await import('../credit/CreditScreen')).CreditScreen)

const FinanceScreen = openScreen(async () => (await import('../finance/Finance')).FinanceScreen)

const InternalConsumptionPage = openScreen(
  async () => (await import('../finance/consumption/InternalConsumptionPage')).InternalConsumptionPage,
)

const BackOfficeHub = openScreen(async () => (await import('../dashboard/hub/BackOfficeHub')).BackOfficeHub)

const ReportsScreen = openScreen(async () => (await import('../reports/Reports')).ReportsScreen)

const SettingsPage = openScreen(async () => (await import('../settings/SettingsPage')).SettingsPage)

const EquipmentScreen = openScreen(async () => (await import('../equipment/EquipmentScreen')).EquipmentScreen)

const ShortcutsPage = openScreen(async () => (await import('../settings/ShortcutsPage')).ShortcutsPage)

const TeamScreen = openScreen(async () => (await import('../access/team/TeamScreen')).TeamScreen)
const VendorsScreen = openScreen(async () => (await import('../access/team/vendors/VendorsScreen')).VendorsScreen)

const FiscalCentreScreen = openScreen(
  async () => (await import('../fiscal/centre/FiscalCentreScreen')).FiscalCentreScreen,
)

const TablesPage = openScreen(async () => (await import('../tables/TablesPage')).TablesPage)

const OnlineCatalogScreen = openScreen(
  async () => (await import('../storefront/OnlineCatalogScreen')).OnlineCatalogScreen,
)

const RemindersScreen = openScreen(async () => (await import('../help/tasks/RemindersScreen')).RemindersScreen)

const SupportTicketsScreen = openScreen(
  async () => (await import('../help/support/SupportTicketsScreen')).SupportTicketsScreen,
)

const TutorialsLibrary = openScreen(async () => (await import('../help/tutorials/TutorialsLibrary')).TutorialsLibrary)

const AutopartsScreen = openScreen(
  async () => (await import('../../modules/autoparts/ui/AutopartsScreen')).AutopartsScreen,
)

const RepairsScreen = openScreen(async () => (await import('../../modules/repairs/ui/RepairsScreen')).RepairsScreen)

const PetshopScreen = openScreen(async () => (await import('../../modules/petshop/ui/PetshopScreen')).PetshopScreen)

const BranchesScreen = openScreen(async () => (await import('../../modules/branches/ui/BranchesScreen')).BranchesScreen)

const deliveryOrders = (channel: '' | 'ifood' | '99food', reports = false) =>
  openScreen(async () => {
    const { DeliveryOrdersCenter } = await import('../delivery/DeliveryOrdersCenter')
    return () => <DeliveryOrdersCenter initialChannel={channel} reports={reports} />
  })

const deliveries = (initialTab: 'orders' | 'reports') =>
  openScreen(async () => {
    const { DeliveriesScreen } = await import('../../modules/gas/ui/DeliveriesScreen')
    return () => <DeliveriesScreen initialTab={initialTab} />
  })

/**
 * The screens of the program by their paths. A line here puts a screen into the menu, the quick bar and the keys, for
 * those who may open it; who may is written in layout/access.ts. What a screen needs to know it takes from `useShell`.
 * An address that no line names shows the first one.
 */
export const screens: readonly [Screen, ...Screen[]] = [
  { path: '/', Screen: Home },
  { path: '/pdv', Screen: PosScreen },
  { path: '/pdv-autopecas', Screen: PosScreen },
  { path: '/pdv-petshop', Screen: PosScreen },
  { path: '/venda-rapida', Screen: PosScreen },
  { path: '/comandas', Screen: TablesPage },
  { path: '/delivery', Screen: deliveryOrders('') },
  { path: '/ifood', Screen: deliveryOrders('ifood') },
  { path: '/99food', Screen: deliveryOrders('99food') },
  { path: '/delivery-relatorios', Screen: deliveryOrders('', true) },
  { path: '/entregas-gas', Screen: deliveries('orders') },
  { path: '/relatorios-entregas', Screen: deliveries('reports') },
  { path: '/autopecas', Screen: AutopartsScreen },
  { path: '/petshop', Screen: PetshopScreen },
  { path: '/assistencia', Screen: RepairsScreen },
  { path: '/filiais', Screen: BranchesScreen },
  { path: '/catalogo-whatsapp', Screen: OnlineCatalogScreen },
  { path: '/caixa', Screen: CashScreen },
  { path: '/produtos', Screen: ProductsScreen },
  { path: '/categorias', Screen: CategoriesScreen },
  { path: '/clientes', Screen: CustomersScreen },
  { path: '/vendas', Screen: SalesScreen },
  { path: '/reposicao', Screen: PurchaseListScreen },
  { path: '/fornecedores', Screen: SuppliersScreen },
  { path: '/orcamentos', Screen: QuotesScreen },
  { path: '/fiados', Screen: CreditScreen },
  { path: '/financeiro', Screen: FinanceScreen },
  { path: '/custos', Screen: CostsWastePage },
  { path: '/relatorios', Screen: ReportsScreen },
  { path: '/lembretes', Screen: RemindersScreen },
  { path: '/suporte', Screen: SupportTicketsScreen },
  { path: '/tutoriais', Screen: TutorialsLibrary },
  { path: '/retaguarda', Screen: BackOfficeHub },
  { path: '/devolucoes', Screen: ReturnsScreen },
  { path: '/consumos', Screen: InternalConsumptionPage },
  { path: '/usuarios', Screen: TeamScreen },
  { path: '/vendedores', Screen: VendorsScreen },
  { path: '/configuracoes', Screen: SettingsPage },
  { path: '/atalhos', Screen: ShortcutsPage },
  { path: '/equipamentos', Screen: EquipmentScreen },
  { path: '/impressao', Screen: EquipmentScreen },
  { path: '/fiscal', Screen: FiscalCentreScreen },
]

type Screen = { path: string; Screen: ComponentType }

/* Parts of the layout itself that other folders bring. What is not there yet has no button either. */
/** Loaded with the page: whoever presses "Abrir caixa" types the amount in the same breath. */
export const CashSessionDialog: ComponentType<CashSessionDialogProps> | undefined = SessionDialog
export const FirstRunTour: ComponentType<{ forceStart: boolean }> | undefined = Tour
