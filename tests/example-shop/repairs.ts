/*
 * Plays the shop's repair orders day by day. `repairDevicesOf` takes due devices from the front of
 * the `devices` queue, which must stay sorted with the oldest first, and saves an order for each.
 * One that ends as paid or delivered is first saved as ready and then sold through `charge`;
 * `giveBack` may refund a part of that sale. The steps build on each other: the sale needs the
 * saved order with its item ids, and the refund needs the sale.
 */
import type { SalePayload, SaleResult } from '../../common/selling/sale'
import { state } from '../../main/frame/state'
import { createSale } from '../../main/sale/create'
import { saveOrder } from '../../modules/repairs/main/orders/save'
import type { RepairOrder } from '../../modules/repairs/main/records'
import type { ShopDay } from './days'
import { customerNamed, productNamed } from './named'
import { payBack, soldLines } from './returns'

type Device = {
  ago: number
  customer: string
  /** Type, brand and model, one blank between them. */
  device: string
  defect: string
  /**
   * Where the order ends up. Paid and delivered lead through a sale; the others are saved
   * directly.
   */
  status: string
  /** By how their names begin; a figure is so much work. */
  parts?: (string | number)[]
  /**
   * Further fields of the order, spread over the common ones in `repairDevicesOf`.
   */
  more?: Record<string, unknown>
  /** The new screen failed: the customer got this part's money back. */
  failed?: string
}

/** The corner in which phones are repaired: on every part of their way, some of them long at home again. */
const devices: Device[] = [
  {
    ago: 33,
    customer: 'Rui Prado',
    device: 'Celular Lumiara A5',
    defect: 'Não carrega',
    status: 'delivered',
    parts: ['Conector', 60],
  },
  {
    ago: 31,
    customer: 'Beatriz Nogueira',
    device: 'Notebook Tapajós T14',
    defect: 'Lento, com avisos na tela',
    status: 'delivered',
    parts: ['Formatação'],
  },
  {
    ago: 30,
    customer: 'Célia Ramos',
    device: 'Celular Lumiara A3',
    defect: 'Bateria dura uma hora',
    status: 'delivered',
    parts: ['Bateria', 40],
  },
  {
    ago: 28,
    customer: 'Davi Lopes',
    device: 'Tablet Ipê Tab 8',
    defect: 'Tela trincada',
    status: 'cancelled',
    parts: [320],
  },
  {
    ago: 27,
    customer: 'Antônio Ferreira',
    device: 'Celular Lumiara A5',
    defect: 'Tela preta depois de uma queda',
    status: 'paid',
    parts: ['Tela', 80],
    failed: 'Tela',
  },
  { ago: 24, customer: 'Elaine Souto', device: 'Celular Jandaia J2', defect: 'Não liga', status: 'cancelled' },
  {
    ago: 22,
    customer: 'Fábio Neri',
    device: 'Videogame Pixelar 2',
    defect: 'Desliga sozinho',
    status: 'delivered',
    parts: [150],
  },
  {
    ago: 20,
    customer: 'Rosa Lima',
    device: 'Celular Lumiara A5',
    defect: 'Alto-falante chiando',
    status: 'delivered',
    parts: [70],
  },
  {
    ago: 17,
    customer: 'Vanessa Teles',
    device: 'Celular Lumiara A5',
    defect: 'Tampa quebrada',
    status: 'paid',
    parts: ['Tampa', 20],
  },
  {
    ago: 15,
    customer: 'Gilson Melo',
    device: 'Computador Tapajós Torre',
    defect: 'Vírus',
    status: 'paid',
    parts: ['Formatação'],
  },
  {
    ago: 13,
    customer: 'Hélio Braga',
    device: 'Celular Jandaia J5',
    defect: 'Caiu na água',
    status: 'waiting_parts',
    parts: [90],
    more: { technicianName: 'Tiago' },
  },
  {
    ago: 12,
    customer: 'Beatriz Nogueira',
    device: 'Celular Lumiara A3',
    defect: 'Touch falhando no canto',
    status: 'ready',
    parts: ['Tela', 80],
    more: { discount: 20, solution: 'Tela trocada e testada' },
  },
  {
    ago: 10,
    customer: 'Irene Castro',
    device: 'Smartwatch Ipê W1',
    defect: 'Pulseira solta e tela riscada',
    status: 'ready',
    parts: [45],
  },
  {
    ago: 9,
    customer: 'João Batista',
    device: 'Celular Lumiara A5',
    defect: 'Câmera embaçada',
    status: 'repair',
    parts: [65],
    more: { technicianName: 'Tiago' },
  },
  {
    ago: 8,
    customer: 'Karen Dias',
    device: 'Notebook Tapajós T14',
    defect: 'Teclado sem as letras A e S',
    status: 'awaiting_approval',
    parts: [260],
  },
  { ago: 7, customer: 'Lúcio Reis', device: 'Celular Jandaia J2', defect: 'Não reconhece o chip', status: 'diagnosis' },
  {
    ago: 6,
    customer: 'Marta Vieira',
    device: 'Celular Lumiara A5',
    defect: 'Bateria estufada',
    status: 'approved',
    parts: ['Bateria', 40],
  },
  {
    ago: 5,
    customer: 'Vanessa Teles',
    device: 'Tablet Ipê Tab 8',
    defect: 'Não carrega',
    status: 'repair',
    parts: ['Conector', 60],
  },
  { ago: 4, customer: 'Nair Campos', device: 'Videogame Pixelar 2', defect: 'Não lê os jogos', status: 'diagnosis' },
  { ago: 4, customer: 'Oscar Pinto', device: 'Celular Lumiara A3', defect: 'Esqueceu a senha', status: 'checkin' },
  {
    ago: 3,
    customer: 'Antônio Ferreira',
    device: 'Celular Lumiara A5',
    defect: 'Tela trincada',
    status: 'awaiting_approval',
    parts: ['Tela', 80],
  },
  {
    ago: 3,
    customer: 'Paula Serra',
    device: 'Celular Jandaia J5',
    defect: 'Microfone mudo',
    status: 'ready',
    parts: [55],
  },
  {
    ago: 2,
    customer: 'Quitéria Alves',
    device: 'Celular Lumiara A5',
    defect: 'Não carrega; precisa dele hoje para trabalhar',
    status: 'repair',
    parts: ['Conector', 60],
    more: { priority: 'urgent', technicianName: 'Tiago', imeiSerial: '356938035643809' },
  },
  {
    ago: 1,
    customer: 'Renato Luz',
    device: 'Celular Lumiara A3',
    defect: 'Tela piscando',
    status: 'checkin',
    more: { devicePassword: '1379' },
  },
  {
    ago: 1,
    customer: 'Sílvia Moura',
    device: 'Notebook Tapajós T14',
    defect: 'Não conecta no Wi-Fi',
    status: 'checkin',
    more: { priority: 'high' },
  },
]

/**
 * The cast admits that a name may have no customer, although the declared type doesn't say so. The
 * order then carries the name without a customer id.
 */
const known = (name: string) => (customerNamed(name) as ReturnType<typeof customerNamed> | undefined)?.id

function itemOf(part: string | number) {
  // A number is the price of the labour itself: 60 becomes one service line of 60, tied to no
  // product.
  if (typeof part === 'number') return { itemType: 'service', description: 'Mão de obra', quantity: 1, unitPrice: part }
  const { id, name, price, cost } = productNamed(part)
  // A product with sizes gets one of them, without a fixed order; one without sizes yields no row,
  // and `variantId` stays undefined.
  const size = state.db
    .prepare<[number], { id: number; name: string }>(
      'SELECT id, name FROM product_variants WHERE product_id = ? LIMIT 1',
    )
    .get(id)
  // Filtering drops a missing size, so that no separator trails behind the product's name.
  const description = [name, size?.name].filter(Boolean).join(' • ')
  return { productId: id, variantId: size?.id, description, quantity: 1, unitPrice: price, unitCost: cost }
}

/** What came in and what was done since the last day on which the shop was open. */
export async function repairDevicesOf({ ago, later }: ShopDay): Promise<void> {
  // Devices from days on which the shop was closed are caught up on the next open day. The loop
  // stops at the first one that is too recent, so an entry out of order would hold back those
  // behind it.
  while (devices[0] && devices[0].ago >= ago) {
    later(4)
    const { customer, device, defect, status, parts = [], more, failed } = devices.shift()!
    // The first two words are type and brand, and whatever remains is the model: "Tablet Ipê Tab
    // 8" gives Tablet, Ipê and "Tab 8". A brand of two words would spill into the model.
    const [deviceType, brand, ...model] = device.split(' ')
    const charged = status === 'paid' || status === 'delivered'
    // `more` comes after the common fields and can replace them, but `status` comes last and
    // cannot be replaced. An order to be charged goes in as ready, since its payment is still to
    // come.
    const { order } = saveOrder({
      customerId: known(customer),
      customerName: customer,
      customerPhone: '11990007788',
      deviceType,
      brand,
      model: model.join(' '),
      reportedDefect: defect,
      checklist: ['Liga normalmente', 'Tela / vidro', 'Touch'].map((label, at) => ({ label, checked: at > 0 })),
      items: parts.map(itemOf),
      ...more,
      status: charged ? 'ready' : status,
    })
    if (!charged) continue
    later(3)
    // Awaited because the refund below needs the sale's id, and because the delivered status may
    // only follow the payment. For Rui Prado that means: saved as ready with a connector and 60 of
    // labour, sold for cash, then saved as delivered.
    const sale = await charge(order)
    // The sale has changed it.
    if (status === 'delivered') saveOrder({ ...order, updated_at: undefined, status })
    // Refunds the named part alone; the labour on the same sale stays paid.
    if (failed) giveBack(sale.id, failed)
  }
}

const charge = (order: RepairOrder) =>
  createSale({
    technicalOrderId: order.id,
    items: order.items.map(item => ({
      id: item.product_id ?? `technical-${item.id}`,
      name: item.description,
      quantity: item.quantity,
      price: item.unit_price,
      technical_order_item_id: item.id,
    })),
    payments: [{ methodCode: 'cash', amount: order.total }],
    customerId: order.customer_id,
    customerName: order.customer_name,
    requestedDocumentType: 'non_fiscal',
    printAfterSale: false,
  } as unknown as SalePayload) as Promise<SaleResult>

function giveBack(saleId: number, part: string): void {
  // The `s` and `i` in the condition are the aliases set in `soldLines`. The part must be among
  // the lines sold; it is looked up by the same name as in `itemOf`, which leads to the same
  // product.
  const line = state.db
    .prepare<[number, number], Parameters<typeof payBack>[0]>(`${soldLines} WHERE s.id = ? AND i.product_id = ?`)
    .get(saleId, productNamed(part).id)!
  payBack(line, 'cash')
}
