import { expect, test } from 'vitest'
import type { CancelPreview } from '../../../../main/sales-history/cancel/channels'
import { cancellationNotice, obstacleTo } from './notice'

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
  ...known,
})

test('whoever allows a cancellation reads what goes with it', () => {
  const debt = cancellationNotice('REC-1', preview({ credit: true, installments: 2, refundAmount: 20 }))
  expect(debt).toMatch(/^Cancelar o fiado inteiro da venda V1, incluindo 2 parcela\(s\)\. .*R\$\s20,00 já recebidos/)
  const note = { id: 1, number: '7', model: '65', status: 'authorized', spNfce: true }
  expect(cancellationNotice('V1', preview({ fiscalDocuments: [note] }))).toMatch(
    /^1 nota\(s\) autorizada\(s\): .* NFC-e em SP: prazo normal de 30 minutos .* Se existir nota 55\/65/,
  )
  expect(cancellationNotice('V1', null)).toMatch(/^Se existir nota 55\/65 .* a auditoria registrada\.$/)
  // Somebody let the customer off the debt, and still has their money.
  expect(cancellationNotice('V1', preview({ refundAmount: 20 }))).toMatch(/R\$\s20,00 já recebidos/)
})

test.each([
  [{}, /^$/],
  [{ alreadyCancelled: true, blocked: true }, /^Esta venda já foi cancelada/],
  [{ blocked: true }, /^Há uma cobrança bancária ativa/],
])('%o: there may be nothing to confirm', (known, said) => {
  expect(obstacleTo(preview(known))).toMatch(said)
})
