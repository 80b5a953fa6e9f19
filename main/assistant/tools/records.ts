/*
 * Looks up records for the assistant: products, customers, debts and booklets. A tool prepares its
 * arguments, reads one channel through readSource and returns the data with links to the screens
 * behind it. The searches give the ids that the detail tools ask for. For tools marked as
 * management, runTool asks for the right before find runs; the product tools have no such mark, so
 * they choose their fields by name.
 */
import { type Fields, listOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { currentOperatorCanViewManagementFinancials } from '../../access/rights'
import { type ReadChannel, readSource } from '../sources'
import { productActions, recordId, searchOf, type Tool } from './tool'

/**
 * A name that the row lacks becomes undefined, which JSON.stringify leaves out later.
 */
const pick = (row: Fields, ...names: string[]): Fields => Object.fromEntries(names.map(name => [name, row[name]]))

async function rowsOf(channel: ReadChannel, input: Fields): Promise<{ rows: Fields[]; total: unknown }> {
  const answer = await readSource(channel, input)
  // The channel may answer with a bare list or with a record that holds rows. Where no total comes
  // along, the rows are counted: 12 rows give 12.
  const rows = listOf(Array.isArray(answer) ? answer : recordOf(answer).rows)
  return { rows, total: recordOf(answer).total ?? rows.length }
}

const searchProducts: Tool = {
  async find(args) {
    const { rows, total } = await rowsOf('products:selection-list', {
      search: searchOf(args),
      limit: 12,
      activeOnly: false,
    })
    // productActions works on these shortened rows, so id and name have to stay among the picked
    // fields.
    const shown = rows.map(row => pick(row, 'id', 'name', 'sku', 'barcode', 'stock', 'price', 'unit'))
    return { title: 'Produtos', data: { rows: shown, total }, actions: shown.slice(0, 5).flatMap(productActions) }
  },
}

const productFields = ['id', 'name', 'sku', 'barcode', 'category', 'stock', 'min_stock', 'unit', 'price', 'active']

const getProduct: Tool = {
  async find({ id }) {
    const product = recordOf(await readSource('products:get', { id: recordId(id) }))
    // The cost is added only for whoever may see the shop's financials. For others it never enters
    // the card, and so not the text that the model reads.
    const fields = currentOperatorCanViewManagementFinancials() ? [...productFields, 'cost'] : productFields
    return {
      title: String(product.name ?? 'Produto'),
      data: pick(product, ...fields),
      actions: productActions(product),
    }
  },
}

const searchCustomers: Tool = {
  management: true,
  async find(args) {
    const { rows, total } = await rowsOf('customers:picker-search', { search: searchOf(args), pageSize: 12 })
    return {
      title: 'Clientes encontrados',
      data: { total, rows: rows.map(row => pick(row, 'id', 'name', 'external_code')) },
      actions: rows
        .slice(0, 6)
        .map(({ id, name }) => ({ label: `Ver ${String(name ?? '')}`, path: `/clientes?detail=${String(id)}` })),
    }
  },
}

const getCustomer: Tool = {
  management: true,
  async find(args) {
    // recordId throws on anything but a whole number from 1 up, so the paths below get a plain
    // number: 42 gives /clientes?detail=42.
    const id = recordId(args.id)
    return {
      title: 'Histórico do cliente',
      data: await readSource('customer:detail', { id }),
      actions: [
        { label: 'Ficha do cliente', path: `/clientes?detail=${id}` },
        { label: 'Fiados e carnês', path: `/fiados?customer=${id}` },
      ],
    }
  },
}

const debtStates = ['all', 'open', 'overdue', 'paid', 'due_soon']

const customerDebts: Tool = {
  management: true,
  async find({ customerId: id, status }) {
    // Zero is allowed here, unlike in recordId: it means that no customer is chosen. It goes to
    // the channel as null and brings the summary without a customer.
    if (typeof id !== 'number' || !Number.isSafeInteger(id) || id < 0) throw new Error('Cliente inválido.')
    if (!debtStates.includes(String(status))) throw new Error('Situação inválida.')
    const debts = recordOf(await readSource('credit:summary', { customerId: id || null, status }))
    if (!id)
      return {
        title: 'Resumo de fiados e carnês',
        data: debts,
        actions: [{ label: 'Abrir fiados e carnês', path: '/fiados' }],
      }
    // The company's totals stand beside them, and would be taken for this customer's.
    const scope = 'Cliente selecionado. Consulte customerSummary para o saldo; não soma toda a empresa.'
    return {
      title: 'Dívidas, fiados e carnês do cliente',
      data: { ...pick(debts, 'rows', 'customerSummary', 'today'), scope },
      actions: [{ label: 'Abrir fiados e carnês', path: `/fiados?customer=${id}` }],
    }
  },
}

const booklet: Tool = {
  management: true,
  async find({ creditSaleId }) {
    const data = recordOf(await readSource('credit:booklet:detail', { creditSaleId: recordId(creditSaleId) }))
    // A missing customer gives NaN, which becomes 0 here, and the link then leads to the general
    // page instead of to customer=NaN.
    const customer = Number(recordOf(data.credit).customer_id) || 0
    const path = customer ? `/fiados?customer=${customer}` : '/fiados'
    return { title: 'Carnê e parcelas', data, actions: [{ label: 'Abrir carnês', path }] }
  },
}

export const recordTools = {
  search_products: searchProducts,
  get_product: getProduct,
  search_customers: searchCustomers,
  get_customer: getCustomer,
  customer_debts: customerDebts,
  booklet,
}
