/*
 * Builds the vendor report from one ranking of the period: the same vendors are summed up for the
 * summary and copied into the rows. Only the start and the end of the scope are used here.
 */
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { vendorRanking } from '../../../team/vendor-sales'
import { money, soldInAll, sumOf } from '../figures'

/**
 * Only these fields of a vendor reach the rows. The constant tuple lets each name index a vendor
 * with its type checked; id and goal_reached travel along without a column of their own.
 */
const figures = [
  'id',
  'name',
  'sale_count',
  'total_sales',
  'goal_amount',
  'goal_progress_percent',
  'goal_reached',
  'commission_percent',
  'commission_due',
  'goal_bonus_due',
] as const

/** What each vendor sold and earned, and how far they are with their goals. */
export function vendorsReport({ start, end }: ReportScope): ReportResult {
  const vendors = vendorRanking({ dateFrom: start, dateTo: end })
  // A vendor without a goal amount, or with 0, gets a dash as goal_label, and only the others get
  // Sim or Não. With no vendors there is no first one to name the reach, so dataScopeLabel stays
  // undefined.
  return {
    summary: [
      { label: 'Vendedores ativos', value: vendors.length },
      { label: 'Vendas atribuídas', value: sumOf(vendors, 'sale_count') },
      soldInAll(sumOf(vendors, 'total_sales')),
      { label: 'Metas batidas', value: vendors.filter(({ goal_reached }) => goal_reached).length },
      money('Comissões', sumOf(vendors, 'commission_due')),
      money('Bônus por meta', sumOf(vendors, 'goal_bonus_due')),
    ],
    columns: [
      { key: 'name', label: 'Vendedor' },
      { key: 'sale_count', label: 'Vendas' },
      { key: 'total_sales', label: 'Total vendido', type: 'money' },
      { key: 'goal_amount', label: 'Meta', type: 'money' },
      { key: 'goal_progress_percent', label: '% concluída', type: 'percent' },
      { key: 'goal_label', label: 'Meta batida' },
      { key: 'commission_percent', label: 'Comissão %' },
      { key: 'commission_due', label: 'Comissão', type: 'money' },
      { key: 'goal_bonus_due', label: 'Bônus', type: 'money' },
    ],
    rows: vendors.map(vendor => ({
      ...Object.fromEntries(figures.map(figure => [figure, vendor[figure]])),
      goal_label: !vendor.goal_amount ? '—' : vendor.goal_reached ? 'Sim' : 'Não',
    })),
    dataScopeLabel: vendors[0]?.sales_reach,
  }
}
