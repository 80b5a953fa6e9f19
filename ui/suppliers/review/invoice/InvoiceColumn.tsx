import { ChevronDown, CircleCheck, Pencil, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { useState } from 'react'
import { roundCurrency } from '../../../../common/money'
import type { Negotiation } from '../../../../common/purchasing/import'
import type { InvoiceReviewPayload } from '../../../../common/purchasing/review'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Switch } from '../../../shell/kit/choices/Switch'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { formatIsoDate, formatShortDate } from '../../../shell/words/dates'
import { formatDocument } from '../../../shell/words/formats'
import {
  balanced,
  isAsInvoiced,
  isInInstallments,
  missingAmount,
  namedAmount,
  negotiationOf,
} from '../model/negotiation'
import type { InvoiceReview } from '../model/review'
import { PaymentPart } from './PaymentPart'
import { SupplierPart } from './SupplierPart'

type Changing = { review: InvoiceReview; set(change: Partial<InvoiceReview>): void }

/** The invoice itself: who wrote it, what it comes to, how it is paid, and the two sums that must agree. */
export function InvoiceColumn({
  preview,
  today,
  ...changing
}: Changing & { preview: InvoiceReviewPayload; today: string }) {
  const { review, set } = changing
  const { invoice } = preview
  const { negotiation } = review
  const [choosing, choose] = useState(false)
  const total = roundCurrency(invoice.total)
  const charges = roundCurrency(invoice.freight + invoice.insurance + invoice.other)
  const rest = roundCurrency(total - invoice.subtotal - invoice.taxes - charges + invoice.discount)
  return (
    <section className="aside" aria-label="Nota">
      <Head
        above={`NF-e ${invoice.number || '—'} / Série ${invoice.series || '—'} • ${formatIsoDate(invoice.issueDate)}`}
        title={<span title={invoice.issuerName}>{invoice.issuerName}</span>}
        below={`${formatDocument(invoice.issuerDocument)} • ${supplierText(review)}`}
      >
        <IconButton
          icon={Pencil}
          label="Trocar o vínculo do fornecedor"
          aria-expanded={choosing}
          onClick={() => choose(!choosing)}
        />
      </Head>
      {choosing && <SupplierPart review={review} onChange={set} />}
      <dl className="bill">
        <Line name={`${invoice.items.length} itens`}>{moneyText(invoice.subtotal)}</Line>
        {invoice.taxes > 0 && <Line name="Impostos da nota">{moneyText(invoice.taxes)}</Line>}
        {charges > 0 && <Line name="Frete e despesas">{moneyText(charges)}</Line>}
        {invoice.discount > 0 && <Line name="Desconto">− {moneyText(invoice.discount)}</Line>}
        {rest !== 0 && <Line name={namedAmount(rest, invoice) || 'Outros valores da nota'}>{moneyText(rest)}</Line>}
      </dl>
      <Fold
        name={paymentName(negotiation)}
        holds={paymentText(negotiation) + invoicedPayment(preview, negotiation, today)}
      >
        <PaymentPart
          negotiation={negotiation}
          total={total}
          today={today}
          onChange={negotiation => set({ negotiation })}
        />
      </Fold>
      <Fold name="O que a nota atualiza" holds={choicesText(review)}>
        <Choices {...changing} />
      </Fold>
      <Agreement
        invoice={invoice}
        total={total}
        negotiation={negotiation}
        onBalance={() => set({ negotiation: balanced(negotiation, total) })}
      />
    </section>
  )
}

const supplierText = ({ supplierMode, supplierId }: InvoiceReview): string =>
  ({
    existing: supplierId ? 'fornecedor vinculado' : 'escolha o fornecedor',
    create: 'será cadastrado',
    none: 'sem vínculo',
  })[supplierMode]

const Fold = ({ name, holds, children }: { name: string; holds: string; children: ReactNode }) => (
  <details>
    <summary>
      <span className="two">
        {name}
        <small>{holds}</small>
      </span>
      <Icon of={ChevronDown} />
    </summary>
    <div>{children}</div>
  </details>
)

function paymentName({ financialMode: mode, financialInstallments: { length } }: Negotiation): string {
  const parts = `${length} parcela${length > 1 ? 's' : ''}`
  return {
    paid: 'Pago à vista',
    payable: `Compra a prazo, ${parts}`,
    receivable: `Crédito a receber, ${parts}`,
    none: 'Sem lançamento no Financeiro',
  }[mode]
}

/** "11/04, 11/05 e 10/06" */
function paymentText(negotiation: Negotiation): string {
  if (!isInInstallments(negotiation)) return negotiation.paymentMethod
  const dates = negotiation.financialInstallments.map(({ dueDate }) => formatShortDate(dueDate))
  return new Intl.ListFormat('pt-BR').format(dates)
}

/** What an invoice that is there already says otherwise than its bills. */
function invoicedPayment({ invoice, entered }: InvoiceReviewPayload, negotiation: Negotiation, today: string): string {
  const invoiced = negotiationOf(invoice, today)
  if (!entered || isAsInvoiced(negotiation, invoiced)) return ''
  return ` • na nota: ${isInInstallments(invoiced) ? paymentText(invoiced) : 'sem parcelas'}`
}

const choices = [
  [
    'createProducts',
    'Criar produtos ausentes',
    'Reconhece por barras, código do fornecedor, SKU ou nome exato.',
    'produtos',
  ],
  ['updateStock', 'Somar ao estoque', 'Desmarque para guardar a nota sem movimentar estoque.', 'estoque'],
  [
    'updateSupplier',
    'Completar cadastro do fornecedor',
    'Preenche dados vazios do emitente. O fornecedor escolhido também fica gravado nos produtos, sem mudar a categoria comercial.',
    'fornecedor',
  ],
  [
    'updateFiscalData',
    'Atualizar dados fiscais e barras',
    'NCM, CEST, CFOP, origem, CST/CSOSN, alíquota e GTIN validados.',
    'fiscal',
  ],
] as const

const choicesText = (review: InvoiceReview): string =>
  choices.flatMap(([field, , , word]) => (review[field] ? word : [])).join(', ') || 'só a nota é guardada'

const Choices = ({ review, set }: Changing) =>
  choices.map(([field, name, hint]) => (
    <Switch key={field} checked={review[field]} onChange={on => set({ [field]: on })}>
      <span className="two">
        {name}
        <small className="quiet">{hint}</small>
      </span>
    </Switch>
  ))

function Agreement({
  invoice,
  total,
  negotiation,
  onBalance,
}: {
  invoice: InvoiceReviewPayload['invoice']
  total: number
  negotiation: Negotiation
  onBalance(): void
}) {
  const missing = isInInstallments(negotiation) ? missingAmount(negotiation, total) : 0
  const reason = namedAmount(missing, invoice)
  return (
    <div className="agree">
      <p>
        <small>{missing ? 'Parcelas' : 'Soma calculada'}</small>
        <b>{moneyText(missing ? total - missing : invoice.calculatedTotal)}</b>
      </p>
      <p>
        <small>Total da nota</small>
        <b>{moneyText(total)}</b>
      </p>
      {missing !== 0 && (
        <small className="quiet">
          A diferença {reason && `é o que a nota tem de ${reason} e `}entra na última parcela.
        </small>
      )}
      {missing ? (
        <p className="loss">
          <Icon of={TriangleAlert} />
          <Button look="ghost" onClick={onBalance}>
            Ajustar saldo de {moneyText(missing)}
          </Button>
        </p>
      ) : (
        <p className="gain">
          <Icon of={CircleCheck} />
          Valores conferidos
        </p>
      )}
    </div>
  )
}
