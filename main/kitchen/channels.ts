/*
 * Binds the kitchen's channel names to their handlers and passes the whole map through
 * `byOperator`. Printer settings and preparations go straight to imported functions, while the
 * demonstration ticket and the printing of an order are first shaped here into a request for
 * `printKitchenOrder`.
 */
import type { Fields } from '../../common/fields'
import { byOperator } from '../access/guards'
import { now } from '../frame/clock'
import { changePreparation, listPreparations, preparationById, sendToPreparation } from './preparation'
import { printKitchenOrder } from './print-order'
import { kitchenPrinterConfig, saveKitchenPrinters } from './settings'

/** A ticket with everything that can go wrong on paper: a note, a long title, more than one of a thing. */
const printTest = ({ printerSlot = 'both' }: { printerSlot?: string } = {}) =>
  printKitchenOrder({
    order: {
      id: 'TESTE',
      order_number: 'TESTE COZINHA',
      customer_name: 'Pedido de demonstração',
      fulfillment: 'in_store',
      created_at: now(),
      notes: 'Confira corte, largura e legibilidade.',
      items: [
        { name: 'Hambúrguer completo', quantity: 1, notes: 'Sem cebola' },
        { name: 'Refrigerante 2L', quantity: 2 },
      ],
    },
    source: 'test',
    printerSlot,
    requirePrinter: true,
  })

type Asked = { order?: Fields; saleId?: number; printerSlot?: string }

/**
 * The source follows from what was handed over: an order is marked 'online', a mere `saleId`
 * 'local'. Without a `printerSlot` it asks for both printers.
 */
const printOrder = ({ order, saleId, printerSlot = 'both' }: Asked = {}) =>
  printKitchenOrder({ order, saleId, printerSlot, source: order ? 'online' : 'local' })

/**
 * Callers reach a handler by its exact key, so renaming one here breaks whoever invokes it.
 */
export const kitchenChannels = byOperator({
  'delivery:printer:config': kitchenPrinterConfig,
  'delivery:printer:save': saveKitchenPrinters,
  'delivery:printer:test': printTest,
  'delivery:order:print': printOrder,
  'delivery:preparation:send': sendToPreparation,
  'delivery:preparation:status': changePreparation,
  'delivery:preparation:list': listPreparations,
  'delivery:preparation:detail': preparationById,
})
