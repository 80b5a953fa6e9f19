/*
 * Checks the Portuguese texts of the notice module against small made-up previews and payments.
 * Two helpers fill in what a case does not name, so each test states just the facts that change
 * its text. Patterns are anchored where it matters that nothing comes before or after.
 */
import { expect, test } from 'vitest'
import { nothingToGiveBack } from '../../../../common/selling/money-back'
import type { CancelPreview } from '../../../../main/sales-history/cancel/channels'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { cancellationNotice, obstacleTo, toGiveBackElsewhere } from './notice'

/**
 * The order of the spreads counts: known comes last, so a case can replace the defaults of
 * nothingToGiveBack too.
 */
const preview = (known: Partial<CancelPreview>): CancelPreview => ({
  rootSaleId: 1,
  rootNumber: 'V1',
  receipt: false,
  credit: false,
  refundAmount: 0,
  alreadyCancelled: false,
  installments: 0,
  blocked: false,
  fiscalDocuments: [],
  ...nothingToGiveBack,
  ...known,
})

/**
 * The cast stands in for a whole answer, as the notice reads just the sale and its payments. The
 * empty sale has no sale_type and so is no debt.
 */
const sold = (...payments: object[]) => ({ sale: {}, payments }) as unknown as SaleDetailAnswer
const nothing = sold()

test('whoever allows a cancellation reads what goes with it', () => {
  // The debt is named by its root number V1, although REC-1 is passed in.
  const debt = cancellationNotice('REC-1', preview({ credit: true, installments: 2, refundAmount: 20 }), nothing)
  expect(debt).toMatch(/^Cancelar o fiado inteiro da venda V1, incluindo 2 parcela\(s\)\. .*R\$\s20,00 já recebidos/)
  const note = { id: 1, number: '7', model: '65', status: 'authorized', spNfce: true }
  expect(cancellationNotice('V1', preview({ fiscalDocuments: [note] }), nothing)).toMatch(
    /^1 nota\(s\) autorizada\(s\): .* NFC-e em SP: prazo normal de 30 minutos .* Se existir nota 55\/65/,
  )
  // Without a preview or payments the general sentence is all there is: the anchors rule out money
  // before it and a refund behind it.
  expect(cancellationNotice('V1', null, nothing)).toMatch(/^Se existir nota 55\/65 .* a auditoria registrada\.$/)
  // Somebody let the customer off the debt, and still has their money.
  expect(cancellationNotice('V1', preview({ refundAmount: 20 }), nothing)).toMatch(/R\$\s20,00 já recebidos/)
})

test('money that does not go back by itself is named', () => {
  const received = [
    { name: 'PIX', amount: 60 },
    { name: 'Débito', amount: 40 },
  ]
  const back = { received, cash: { amount: 9.99, inDrawer: true } }
  const said =
    'Entregue R$ 9,99 do caixa aberto. Devolva R$ 60,00 por PIX e R$ 40,00 por Débito: o programa não devolve.'
  // The amounts are written with a no-break space after R$, which would not equal the plain space
  // expected here.
  const spaced = (text: string) => text.replaceAll('\u00a0', ' ')
  expect(spaced(cancellationNotice('V1', preview(back), nothing))).toContain(said)
  // The Host knows another register's payments, and not whether that register is still open.
  const elsewhere = sold(
    { method_code: 'pix_mp', method_name: 'PIX Checkout', amount: 60, status: 'approved' },
    { method_code: 'cash', amount: 9.99, status: 'approved' },
    { method_code: 'debit', method_name: 'TEF', amount: 5, provider: 'tef', status: 'approved' },
  )
  // The TEF payment of 5 is left out, and "PIX Checkout" is told as PIX.
  expect(spaced(toGiveBackElsewhere(elsewhere))).toBe(
    'Antes de devolver dinheiro, espere a venda aparecer como cancelada. Devolva R$ 9,99 em dinheiro, da gaveta do caixa que vendeu. Se ele já fechou, registre a sangria. Devolva R$ 60,00 por PIX: o programa não devolve.',
  )
})

// The second row sets both flags, to prove that being cancelled is told before being blocked.
test.each([
  [{}, /^$/],
  [{ alreadyCancelled: true, blocked: true }, /^Esta venda já foi cancelada/],
  [{ blocked: true }, /^Há uma cobrança bancária ativa/],
])('%o: there may be nothing to confirm', (known, said) => {
  expect(obstacleTo(preview(known))).toMatch(said)
})
