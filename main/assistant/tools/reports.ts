/*
 * Lists the reports that this business can use and runs one of them for a period. run_report
 * accepts only a type that the list offers, checks the dates, picks the channel for the type and
 * sends it one request. The answer gets a count of its rows and links to go on with. Where a
 * report has no route of its own, the same request is packed into the link, so that the report
 * screen can take it up.
 */
import { calendarDay, daysFromTo } from '../../../common/dates'
import { type Fields, listOf, numberOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { askedReports, partsListOf, type ReportChoice, reportRequestCatalog } from '../../../common/reports/catalogue'
import { activeBusinessProfile, businessModule } from '../../business/profile'
import { businessDate } from '../../frame/clock'
import { type ReadChannel, readSource } from '../sources'
import { productActions, searchOf, type Tool } from './tool'

/** Some reports belong to one line of business: the beginning of their type names it. */
const ownedBy = /^(fashion|autoparts|delivery|petshop)_/

function offeredReports(): (ReportChoice & { route?: string })[] {
  const module = businessModule()
  // In retail the profile's key decides, elsewhere the module. fashion_grade_sales is offered only
  // where this is fashion; a type without such a beginning is offered everywhere.
  const ours = module === 'retail' ? activeBusinessProfile().key : module
  const all = [...reportRequestCatalog(module === 'autoparts'), ...askedReports]
  return all.filter(({ type }) => {
    const owner = ownedBy.exec(type)?.[1]
    return !owner || owner === ours
  })
}

const reportCatalog: Tool = {
  management: true,
  // With whole, runTool passes the list on as it is. previewForAssistant would keep 40 entries,
  // and of 45 reports the model would never hear of the last five.
  find: () => ({
    title: 'Relatórios disponíveis',
    data: offeredReports().map(({ type, title }) => ({ type, title })),
    whole: true,
    actions: [{ label: 'Central de relatórios', path: '/relatorios' }],
  }),
}

/**
 * Being listed here does two things: the report is read from reports:products-sold, and the value
 * goes along as groupBy. suppliers_sold, for example, is grouped by supplier.
 */
const groups: { [type: string]: string } = {
  products_sold_advanced: 'product',
  suppliers_sold: 'supplier',
  fashion_grade_sales: 'size',
  fashion_collection_sales: 'collection',
}

function sourceOf(type: string): ReadChannel {
  if (type === 'general_complete') return 'reports:studio-overview'
  if (type === 'inventory_balance') return 'reports:inventory-balance'
  if (Object.hasOwn(groups, type)) return 'reports:products-sold'
  if (type.startsWith('autoparts_')) return 'autoparts:reports'
  return type === 'petshop_summary' ? 'petshop:reports:summary' : 'reports:run'
}

const mostDays = 3660
const shownRows = 40

function periodOf({ dateFrom, dateTo }: Fields): { from: string; to: string; days: number } {
  const [from, to] = [String(dateFrom ?? ''), String(dateTo ?? '')]
  // Each date needs ten characters and must come back unchanged from calendarDay. A missing one
  // has become an empty text by now and is refused.
  const real = [from, to].every(date => date.length === 10 && calendarDay(date) === date)
  if (!real || from > to) throw new Error('Informe início e fim válidos do período.')
  // Both ends count: the same day twice is 0 days apart and gives 1. A period of exactly 3660 days
  // still passes.
  const days = daysFromTo(from, to) + 1
  if (days > mostDays) throw new Error('Use um período de até dez anos por consulta.')
  return { from, to, days }
}

/** The pet shop's own screen gives its figures their names. Here they need them, too: the card shows what it gets. */
function inPeoplesWords({ totals, byService, ...more }: Fields): Fields {
  const of = recordOf(totals)
  // byService becomes rows, the name under which runReport counts and previewForAssistant
  // shortens. Cancelled and missed visits make one figure: 3 and 2 give 5.
  return {
    ...more,
    totals,
    summary: [
      { label: 'Atendimentos', value: numberOf(of.appointments) },
      { label: 'Pets atendidos', value: numberOf(of.pets_served) },
      { label: 'Concluídos', value: numberOf(of.completed) },
      { label: 'Cancelados / faltas', value: numberOf(of.cancelled) + numberOf(of.no_show) },
      { label: 'Vendas para pets', value: numberOf(of.sales_revenue), type: 'money' },
    ],
    columns: [
      { key: 'service_name', label: 'Serviço' },
      { key: 'quantity', label: 'Atendimentos' },
      { key: 'total', label: 'Total', type: 'money' },
    ],
    rows: byService,
  }
}

const runReport: Tool = {
  management: true,
  async find(args) {
    const report = offeredReports().find(({ type }) => type === args.type)
    if (!report) throw new Error('Relatório não encontrado para esta operação. Consulte o catálogo.')
    const { type, title, route } = report
    const { from, to, days } = periodOf(args)
    if (type === 'inventory_balance' && (from !== businessDate() || to !== from))
      throw new Error('O balanço consulta estoque atual. Use hoje para consultar a posição atual.')
    const request = {
      type,
      dateFrom: from,
      dateTo: to,
      search: searchOf(args),
      entityId: numberOf(args.entityId),
      includeExpenses: true,
      includeWaste: true,
      days,
      active: 'all',
      page: 1,
      pageSize: 30,
      ...(Object.hasOwn(groups, type) && { groupBy: groups[type] }),
    }
    // The pet shop's summary gets the period a second time, as from and to, beside dateFrom and
    // dateTo.
    const read = recordOf(
      await readSource(sourceOf(type), type === 'petshop_summary' ? { ...request, from, to } : request),
    )
    const list = partsListOf(type)
    const answer = list
      ? { rows: listOf(read[list]), summary: read.summary }
      : type === 'petshop_summary'
        ? inPeoplesWords(read)
        : read
    // Counted before runTool shortens the data. With 30 rows out of a total of 120, returnedRows
    // is 30 and previewLimited is true.
    const rows = listOf(answer.rows)
    const opened = encodeURIComponent(JSON.stringify(request))
    // Of the first three rows, only those with a product_id above 0 get product links. Without it
    // productActions would take the row's id, which in a report may belong to something else.
    const aboutProducts = /best|product/.test(type)
    return {
      title,
      period: { from, to },
      data: {
        ...answer,
        returnedRows: rows.length,
        previewLimited: rows.length > shownRows || (typeof answer.total === 'number' && answer.total > rows.length),
        scope: 'Base disponível neste PDV; respeita o escopo e os filtros do relatório original.',
      },
      actions: [
        route
          ? { label: 'Abrir a tela destes números', path: route }
          : { label: 'Abrir relatório completo', path: `/relatorios?assistant469=${opened}` },
        ...(aboutProducts
          ? rows
              .slice(0, 3)
              .filter(row => Number(row.product_id) > 0)
              .flatMap(productActions)
          : []),
      ],
    }
  },
}

export const reportTools = { report_catalog: reportCatalog, run_report: runReport }
