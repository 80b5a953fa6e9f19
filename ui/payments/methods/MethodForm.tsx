/*
 * A dialog for creating a payment method or changing an existing one, with its fees, customer
 * discount and till switches. All fields write into one draft, and nothing leaves the dialog until
 * it is submitted. Saving turns the draft into a record, sends it to the main process and then
 * tells the caller. The kind and fee mode in the draft decide which sections and fields are shown.
 */
import { useState } from 'react'
import { withFixed, withPercent } from '../../../common/pricing/method-fees'
import type { PaymentKind } from '../../../common/selling/payment-kinds'
import { rendererApi } from '../../shell/client'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Setting } from '../../shell/kit/choices/Setting'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Options } from '../../shell/kit/fields/ChoiceField'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { NumberInput, type NumberInputProps } from '../../shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../shell/kit/fields/next-field'
import { Head } from '../../shell/kit/figures/Head'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { InstallmentFees } from './InstallmentFees'
import { draftOf, type MethodDraft, type PaymentMethod, saveRecordOf } from './method'

/**
 * The satisfies check makes the compiler demand a label for each payment kind, so a newly added
 * kind cannot be forgotten here. The entries become pairs of id and label, in the order the select
 * lists them.
 */
const kinds = Object.entries({
  cash: 'Dinheiro',
  pix: 'Pix',
  debit_card: 'Cartão de débito',
  credit_card: 'Cartão de crédito',
  voucher: 'Vale / voucher',
  credit: 'Fiado / convênio',
  custom: 'Outro',
} satisfies Record<PaymentKind, string>)
/**
 * Pairs of stored value and label. The whole list is offered whatever kind is selected.
 */
const providers = [
  ['manual', 'Confirmação manual / maquininha própria'],
  ['mercado_pago', 'PIX Checkout automático (Mercado Pago)'],
  ['stone', 'PIX Checkout transparente (Stone)'],
  ['pagbank', 'PIX automático (PagBank)'],
  ['mercado_pago_point', 'Mercado Pago Point'],
] as const
/**
 * The chosen mode also controls the fields below it: withPercent and withFixed each decide whether
 * their own amount is asked for.
 */
const feeModes = [
  { value: 'none', label: 'Sem taxa' },
  { value: 'percent', label: 'Percentual (%)' },
  { value: 'fixed', label: 'Valor fixo (R$)' },
  { value: 'combined', label: '% + valor fixo' },
] as const

/**
 * Without a method the form creates a new one.
 */
type FormProps = { method?: PaymentMethod; onSaved(): void; onClose(): void }

export function MethodForm({ method, onSaved, onClose }: FormProps) {
  // The draft is made once, when the dialog mounts. A different method passed in later would not
  // refill the fields, so the dialog has to be mounted anew for each method.
  const [draft, setDraft] = useState(() => draftOf(method))
  const { busy, run } = useRun()
  // Merges into the latest draft instead of the one from this render, so two changes in quick
  // succession both survive.
  const change = (part: Partial<MethodDraft>) => setDraft(now => ({ ...now, ...part }))
  // These follow the draft while it is edited, whereas isPix looks at the method as it was passed
  // in. So an existing PIX method can only stay PIX, and any other method, a new one included, is
  // not offered PIX in the type list. The same flag locks the quick button and the active switch.
  const { kind, feeMode } = draft
  // Which PIX the till offers is decided where its accounts are.
  const isPix = method?.kind === 'pix'

  // The name "save" marks what is running. While busy is not empty, the dialog is told so and its
  // actions show the saving text.
  const save = () =>
    run('save', async () => {
      // The notice and onSaved wait for this call. If it is rejected neither happens, so the
      // caller is not told of a save that failed; the error passes to run.
      await rendererApi.invoke('payment-methods:save', saveRecordOf(draft))
      notify('Forma de pagamento e taxas salvas. O caixa e os relatórios já foram atualizados.')
      onSaved()
    })

  // Changing the type also resets the cash drawer switch: on for cash, off for anything else. The
  // switch can be altered by hand only for cash, so going from cash to a card and back turns it on
  // again even if it had been switched off. Hiding a section does not clear its values:
  // installment fees stay in the draft when the type leaves credit card and reappear when it
  // returns. What is finally stored from such values is settled in saveRecordOf.
  return (
    <Dialog
      extraWide
      title={method ? `Configurar ${method.name}` : 'Nova forma de pagamento'}
      busy={busy !== ''}
      onClose={onClose}
      onKeyDown={leadThroughForm}
      onSubmit={save}
      actions={
        <DialogActions busy={busy && 'Salvando...'} onCancel={onClose}>
          Salvar taxas e atualizar caixa
        </DialogActions>
      }
    >
      <section className="fields">
        <Head title="Forma de recebimento" below="Nome, tipo, botão do caixa e prazo de recebimento." />
        <Field label="Nome">
          <input
            className="input"
            required
            autoFocus
            maxLength={100}
            autoComplete="off"
            value={draft.name}
            onChange={({ target }) => change({ name: target.value })}
          />
        </Field>
        <Field label="Tipo">
          <select
            className="input"
            value={kind}
            onChange={({ target }) => change({ kind: target.value, affectsCash: target.value === 'cash' })}
          >
            <Options of={kinds.filter(([id]) => (id === 'pix') === isPix)} />
          </select>
        </Field>
        <Field full label="Recebimento">
          <select
            className="input"
            value={draft.provider}
            onChange={({ target }) => change({ provider: target.value })}
          >
            <Options of={providers} />
          </select>
        </Field>
        <NumberField
          label="Ordem"
          decimals={0}
          max={9999}
          value={draft.sortOrder}
          onValueChange={sortOrder => change({ sortOrder })}
        />
        <NumberField
          label="Prazo para receber"
          hint="Em dias."
          decimals={0}
          max={9999}
          value={draft.settlementDays}
          onValueChange={settlementDays => change({ settlementDays })}
        />
      </section>

      <section className="fields">
        <Head
          title="Taxa descontada da loja"
          below="Escolha uma opção simples. A taxa será registrada junto da venda."
        />
        <div className="whole-line">
          <Segmented label="Taxa" choices={feeModes} value={feeMode} onChange={mode => change({ feeMode: mode })} />
        </div>
        {withPercent(feeMode) && (
          <NumberField
            label="Taxa percentual (%)"
            value={draft.feePercent}
            onValueChange={feePercent => change({ feePercent })}
          />
        )}
        {withFixed(feeMode) && (
          <MoneyField
            label="Taxa fixa por venda (R$)"
            value={draft.feeFixed}
            onValueChange={feeFixed => change({ feeFixed })}
          />
        )}
      </section>

      {kind === 'credit_card' && (
        <section className="payment-fees">
          <Head
            title="Taxas por quantidade de parcelas"
            below="Quando uma parcela estiver configurada, ela substitui a taxa padrão do cartão."
          />
          <Setting title="Usar taxas diferentes por parcela" hint="Ex.: 1x 3,19%, 2x 4,49%, 3x 5,39%.">
            <OnOff
              on={draft.installmentFeeEnabled}
              onChange={installmentFeeEnabled => change({ installmentFeeEnabled })}
            />
          </Setting>
          {draft.installmentFeeEnabled && (
            <InstallmentFees
              fees={draft.installmentFeeSchedule}
              onChange={installmentFeeSchedule => change({ installmentFeeSchedule })}
            />
          )}
        </section>
      )}

      <section className="fields">
        <Head title="Desconto automático ao cliente" below="Opcional. Não é a taxa da maquininha." />
        <NumberField
          label="Desconto (%)"
          max={100}
          value={draft.discountPercent}
          onValueChange={discountPercent => change({ discountPercent })}
        />
        <MoneyField
          label="Desconto fixo (R$)"
          value={draft.discountFixed}
          onValueChange={discountFixed => change({ discountFixed })}
        />
      </section>

      <section className="settings">
        {!['voucher', 'custom'].includes(kind) && (
          <Setting
            title="Mostrar botão rápido no PDV"
            hint="Aparece na frente de caixa e no recebimento."
            locked={isPix}
          >
            <OnOff on={draft.quickAccess} disabled={isPix} onChange={quickAccess => change({ quickAccess })} />
          </Setting>
        )}
        <Setting title="Entra na gaveta" hint="Ativo automaticamente somente para dinheiro.">
          <OnOff on={draft.affectsCash} disabled={kind !== 'cash'} onChange={affectsCash => change({ affectsCash })} />
        </Setting>
        <Setting title="Ativa no checkout" hint="Desmarque para esconder sem apagar o histórico." locked={isPix}>
          <OnOff on={draft.active} disabled={isPix} onChange={active => change({ active })} />
        </Setting>
      </section>
    </Dialog>
  )
}

/**
 * The label is used twice, as visible text and as the input's accessible name. Remaining props,
 * such as max and decimals, go straight to the input, and because they are spread last, an
 * ariaLabel given by the caller would win over the label.
 */
const NumberField = ({ label, hint, ...field }: NumberInputProps & { label: string; hint?: string }) => (
  <Field label={label} hint={hint}>
    <NumberInput ariaLabel={label} {...field} />
  </Field>
)

/** Emptied, it is nothing to pay. */
const MoneyField = ({
  label,
  value,
  onValueChange,
}: {
  label: string
  value: number
  /**
   * Takes a plain number: a null amount from the input becomes 0 before it gets here. That lets
   * the fixed fee and the fixed discount go into the draft without a check of their own.
   */
  onValueChange(value: number): void
}) => (
  <Field label={label}>
    <MoneyInput ariaLabel={label} value={value} onValueChange={amount => onValueChange(amount ?? 0)} />
  </Field>
)
