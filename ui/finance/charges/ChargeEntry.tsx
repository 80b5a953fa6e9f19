/*
 * Shows one charge as a line that unfolds into its amounts, documents and actions. What is offered
 * follows from the charge's kind and state: `Documents` hands over what exists, `State` asks the
 * provider or has a missing slip made, and the booklet stubs stand apart. Every button is an
 * `Act`, which passes a piece of work to the `act` of `useCharges`. Results and errors are not
 * shown here but by the list around the entries, from the same shared object.
 */
import { ChevronDown } from 'lucide-react'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Tag } from '../../shell/kit/figures/Tag'
import { formatIsoDate } from '../../shell/words/dates'
import {
  type ChargeWork,
  consultCharge,
  copyText,
  handSlip,
  issueCharge,
  openPix,
  printBooklet,
  saveBooklet,
} from './actions'
import { type Charge, dueOf, hasEnded, isOpen, isReady, kindOf, providerOf, stateOf, wasIssued } from './charge'
import type { Charges } from './use-charges'

/**
 * `cancelled` is listed with no look on purpose: the lookup tests whether the key exists, and a
 * status that is not listed, such as `open`, is shown as a warning.
 */
const looks = { paid: 'success', cancelled: undefined, overdue: 'error' } as const

/** One charge in a line; its documents and codes unfold, one at a time. */
export function ChargeEntry({
  charge,
  by,
  leads,
  open,
}: OfCharge & {
  /** What is usually wanted of it is the next step here, not one of the page around it. */
  leads: boolean
  /**
   * True when the list found just this charge. False is turned into undefined, which leaves the
   * attribute out, so the browser keeps track of what the user unfolds.
   */
  open: boolean
}) {
  const { status, installments, installment_number, booklet_code, sale_id } = charge
  const isSlip = kindOf(charge) === 'boleto'
  // A paid charge shows what was received, others what is still due. With an amount of 100 and 30
  // paid, an open charge shows 70. A cancelled one has nothing due, so its line falls back to the
  // full 100, while the figure inside shows 0.
  const paid = status === 'paid'
  const place = installments > 1 ? `Parcela ${installment_number}/${installments}` : 'Cobrança única'
  return (
    <details name="charges" open={open || undefined}>
      <summary>
        <span className="two">
          <span>{charge.customer_name || 'Cliente'}</span>
          <small className="quiet">
            {place} · {isSlip ? 'Boleto bancário' : 'Pix'} · {providerOf(charge)} · {booklet_code || `Venda ${sale_id}`}
          </small>
        </span>
        <Tag type={status in looks ? looks[status as keyof typeof looks] : 'warning'}>{stateOf(charge)}</Tag>
        <span className="two due">
          <b>{moneyText(paid ? charge.paid_amount : dueOf(charge) || charge.amount)}</b>
          <small className="quiet">{formatIsoDate(charge.due_date)}</small>
        </span>
        <Icon of={ChevronDown} />
      </summary>
      <div className="folded">
        <div className="figures three">
          <Figure name="Valor do boleto">{moneyText(charge.amount)}</Figure>
          <Figure name="Vencimento">{formatIsoDate(charge.due_date)}</Figure>
          <Figure name={paid ? 'Recebido' : 'Falta pagar'}>
            {moneyText(paid ? charge.paid_amount : dueOf(charge))}
          </Figure>
        </div>
        <Documents charge={charge} isSlip={isSlip} leads={leads && isOpen(charge)} by={by} />
        <State charge={charge} by={by} />
        {status !== 'cancelled' && !hasEnded(charge) && (
          <details>
            <summary>
              Outras opções: formato de carnê
              <Icon of={ChevronDown} />
            </summary>
            <div className="folded">
              <p className="quiet">
                Apresentação das parcelas em canhotos. Para o boleto do banco, use os botões acima.
              </p>
              <div className="tools">
                <Act charge={charge} by={by} label="Salvar carnê" work={saveBooklet(charge)} />
                <Act charge={charge} by={by} label="Imprimir carnê" work={printBooklet(charge)} />
              </div>
            </div>
          </details>
        )}
      </div>
    </details>
  )
}

/**
 * `by` is the one result of `useCharges` that all entries of a list share.
 */
type OfCharge = { charge: Charge; by: Charges }

/**
 * The work is built while rendering but starts only on a click. When `reloads` is left out, `act`
 * takes it as true and loads the list again afterwards. Buttons of a cancelled charge are disabled
 * unless the caller says otherwise.
 */
const Act = ({
  charge,
  by: { running, act },
  label,
  work,
  reloads,
  disabled = charge.status === 'cancelled',
  primary,
}: OfCharge & { label: string; work: ChargeWork; reloads?: boolean; disabled?: boolean; primary?: boolean }) => {
  // This name tells the running button from all others, as in `12 Salvar PDF`. That one shows as
  // busy and the rest are merely disabled, so two buttons of one charge must not share a label.
  const name = `${charge.id} ${label}`
  return (
    <Button
      look={primary ? 'primary' : 'plain'}
      busy={running === name && 'Aguarde…'}
      disabled={disabled || !!running}
      onClick={() => act(name, work, { reloads })}
    >
      {label}
    </Button>
  )
}

/** Only one charge is unfolded: what is usually wanted of it is its one filled button. */
function Documents({ charge, isSlip, leads, by }: OfCharge & { isSlip: boolean; leads: boolean }) {
  // A Pix may have a page, a code to copy, or both. The page leads when there is one, and the copy
  // button is filled only in its absence.
  const { booklet_payment_url, booklet_pix_payload: pix, booklet_boleto_line: line } = charge
  // Handing over a document changes nothing in the list, so it is not loaded again. A prop written
  // after the spread wins, which is how opening the Pix page still reloads.
  const props = { charge, by, reloads: false }
  if (!isSlip)
    return (
      <div className="tools">
        {booklet_payment_url && <Act {...props} label="Ver Pix" work={openPix(charge)} primary={leads} reloads />}
        {pix && (
          <Act
            {...props}
            label="Copiar Pix"
            work={copyText(pix, 'Pix')}
            disabled={false}
            primary={leads && !booklet_payment_url}
          />
        )}
      </div>
    )
  // A slip is ready with an id and an address, as long as the provider has not ended it. An open
  // charge that is not ready shows the note stored with it, or a general hint. The typed line
  // depends on neither and appears whenever it is known.
  const ready = isReady(charge)
  return (
    <>
      {isOpen(charge) && !ready && (
        <p>
          {charge.booklet_admin_note ||
            'O documento ainda não está disponível. Consulte ou tente emitir abaixo; não é necessário repetir a venda.'}
        </p>
      )}
      {ready && (
        <div className="tools">
          <Act {...props} label="Ver boleto" work={handSlip(charge, 'open')} primary={leads} />
          <Act {...props} label="Salvar PDF" work={handSlip(charge, 'save')} />
          <Act {...props} label="Imprimir" work={handSlip(charge, 'print')} />
          <Act {...props} label="WhatsApp · enviar link" work={handSlip(charge, 'whatsapp')} />
        </div>
      )}
      {ready && charge.status !== 'cancelled' && (
        <small className="quiet">
          PDF do banco. A impressão abre o leitor de PDF; o WhatsApp prepara o link para você enviar.
        </small>
      )}
      {line && (
        <div className="tools typed-line">
          <span className="two">
            <small className="quiet">LINHA DIGITÁVEL</small>
            {line}
          </span>
          <Act {...props} label="Copiar" work={copyText(line, 'Código')} />
        </div>
      )}
    </>
  )
}

/**
 * Only open and overdue charges get a button, and only one of the two. What the provider already
 * made is asked about, and issuing is offered just for what has no id there. Both reload the list,
 * since their outcome shows in the charge itself.
 */
function State({ charge, by }: OfCharge) {
  const { status } = charge
  return (
    <div className="tools">
      <span className="quiet">
        {status === 'paid'
          ? 'Pagamento registrado.'
          : status === 'cancelled'
            ? 'Cobrança cancelada.'
            : 'O recebimento é atualizado após a confirmação do pagamento.'}
      </span>
      {isOpen(charge) &&
        (wasIssued(charge) ? (
          <Act charge={charge} by={by} label="Consultar cobrança" work={consultCharge(charge)} />
        ) : (
          <Act charge={charge} by={by} label="Emitir boleto" work={issueCharge(charge)} />
        ))}
    </div>
  )
}
