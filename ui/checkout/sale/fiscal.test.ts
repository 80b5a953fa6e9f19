import { expect, test } from 'vitest'
import type { CartLine, SaleCheckoutSnapshot } from '../../../common/selling/sale'
import { fiscalRequest } from './fiscal'

const rice = { id: 1, product_type: 'product' } as CartLine
const repair = { id: 2, product_type: 'Serviço' } as CartLine
const cpf = '529.982.247-25'

type Sale = Partial<SaleCheckoutSnapshot>
const ask = (sale: Sale, { onCredit = false, production = true } = {}) =>
  fiscalRequest({
    sale: {
      cart: [rice],
      customer: { name: '' },
      documentType: 'nfce',
      creditFiscalChoice492: null,
      cpfRequested: false,
      fiscalRequired: production,
      ...sale,
    } as SaleCheckoutSnapshot,
    onCredit,
    production,
    defaultType: 'nfce',
  })

const named = { customer: { name: 'Ana', document: cpf } }

test.each([
  ['goods', {}, {}, [true, 'nfce', false, 'now']],
  ['goods for somebody by name', { ...named, cpfRequested: true }, {}, [true, 'nfce', true, 'now']],
  ['a customer who did not ask for it', named, {}, [true, 'nfce', false, 'now']],
  ['an NF-e', { ...named, documentType: 'nfe' }, {}, [true, 'nfe', true, 'now']],
  ['a service among the goods', { cart: [rice, repair] }, {}, [false, 'non_fiscal', false, 'now']],
  ['the training', { documentType: 'non_fiscal' }, { production: false }, [false, 'non_fiscal', false, 'now']],
  ['credit, later', { creditFiscalChoice492: 'later' }, { onCredit: true }, [false, 'non_fiscal', false, 'later']],
  ['credit, at once', { creditFiscalChoice492: 'now' }, { onCredit: true }, [true, 'nfce', false, 'now']],
  ['a choice that a cash sale kept', { creditFiscalChoice492: 'later' }, {}, [true, 'nfce', false, 'now']],
  [
    'credit with an NF-e once it is paid',
    { ...named, documentType: 'nfe', creditFiscalChoice492: 'paid' },
    { onCredit: true },
    [false, 'non_fiscal', true, 'paid'],
  ],
] as [string, Sale, object, unknown[]][])('the document of %s', (_, sale, how, expected) => {
  const { fiscalRequired, requestedDocumentType, includeCustomerDocument, creditFiscalChoice492 } = ask(sale, how)
  expect([fiscalRequired, requestedDocumentType, includeCustomerDocument, creditFiscalChoice492]).toEqual(expected)
})

test.each([
  ['a wrong number', { cpfRequested: true, customer: { name: '', document: '123' } }, {}, 'Digite um CPF ou CNPJ'],
  ['an NF-e for nobody', { documentType: 'nfe' }, {}, 'Para NF-e, informe um CPF/CNPJ válido.'],
  [
    'a later NF-e for nobody',
    { documentType: 'nfe', creditFiscalChoice492: 'paid' },
    { onCredit: true },
    'Para agendar NF-e 55',
  ],
] as [string, Sale, object, string][])('refuses %s', (_, sale, how, message) => {
  expect(() => ask(sale, how)).toThrow(message)
})
