/*
 * Shows the fields for payment and delivery, each of which writes its own part of the draft
 * through `edit`. Another method also clears the amount to be changed, because its field is shown
 * for cash alone and an old amount would otherwise be saved unseen. The change to take along is
 * worked out by the dialog, which knows the total.
 */
import { ChoiceField } from '../../../../../ui/shell/kit/fields/ChoiceField'
import { Field } from '../../../../../ui/shell/kit/fields/Field'
import { MoneyInput } from '../../../../../ui/shell/kit/fields/MoneyInput'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import { formatCents } from '../../../../../ui/shell/words/formats'
import type { DeliveryMethod } from '../../../main/records'
import type { Draft } from './draft'

/** How the order is paid, and when it is wanted. */
export function TermsStep({
  methods,
  draft,
  edit,
  change,
}: {
  methods: readonly DeliveryMethod[]
  draft: Draft
  /**
   * Takes only what differs; the dialog lays it over the rest of the draft.
   */
  edit(change: Partial<Draft>): void
  /** What the driver takes along, in cents; below zero where nothing was said of it. */
  change: number
}) {
  // The kind decides, not the code. A code that is missing from the list counts as not cash and
  // hides the field.
  const isCash = methods.find(({ code }) => code === draft.methodCode)?.kind === 'cash'
  // With a total of 115, an amount of 150 gives 3500 and the hint, while 100 gives -1500 and the
  // refusal. An empty field gives -1 but shows neither, because the refusal also wants an amount.
  // An emptied delivery fee becomes 0, whereas an emptied amount to be changed stays null and so
  // means that nothing was said.
  return (
    <section>
      <Head above="3" title="Pagamento e entrega" />
      <div className="fields">
        <ChoiceField
          label="Quando vai pagar?"
          value={draft.paymentTiming}
          choices={[
            ['delivery', 'Na entrega'],
            ['now', 'Na hora / antecipado'],
          ]}
          onChange={paymentTiming => edit({ paymentTiming })}
        />
        <ChoiceField
          label="Forma de pagamento"
          value={draft.methodCode}
          choices={methods.map(({ code, name }) => [code, name])}
          onChange={methodCode => edit({ methodCode, changeFor: null })}
        />
        {isCash && (
          <Field label="Troco para quanto? (R$)" hint={change >= 0 && `Troco a levar: ${formatCents(change)}`}>
            <MoneyInput
              ariaLabel="Troco para quanto? (R$)"
              placeholder="Valor exato: deixe vazio"
              refusal={draft.changeFor && change < 0 ? 'Troco para deve ser igual ou maior que o total.' : undefined}
              value={draft.changeFor}
              onValueChange={changeFor => edit({ changeFor })}
            />
          </Field>
        )}
        <Field label="Taxa de entrega (R$)">
          <MoneyInput
            ariaLabel="Taxa de entrega (R$)"
            value={draft.deliveryFee}
            onValueChange={fee => edit({ deliveryFee: fee ?? 0 })}
          />
        </Field>
        <Field label="Agendar entrega (opcional)">
          <input
            className="input"
            type="datetime-local"
            max="9999-12-31T23:59"
            value={draft.scheduledAt}
            onChange={event => edit({ scheduledAt: event.target.value })}
          />
        </Field>
        <Field label="Observações para o entregador" full>
          <textarea
            className="input"
            rows={2}
            maxLength={1000}
            placeholder="Ex.: portão lateral, tocar a campainha, levar maquininha…"
            value={draft.notes}
            onChange={event => edit({ notes: event.target.value })}
          />
        </Field>
      </div>
    </section>
  )
}
