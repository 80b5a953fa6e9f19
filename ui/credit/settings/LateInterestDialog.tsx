/*
 * Edits the rule by which overdue installments are charged, beside the figures of what it has
 * charged so far. The answer to the settings request is split in two: the figures are displayed as
 * loaded, and the rest becomes the draft that is edited and sent back whole. Saving answers with
 * how many installments were updated and by how much, which goes into the notice before onDone is
 * called. An error stays in the dialog, with the draft untouched.
 */
import { useState } from 'react'
import { currency } from '../../../common/money'
import type { ResultOf } from '../../../main/program/channels'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { moneyText } from '../../shell/kit/fields/money-text'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Figure } from '../../shell/kit/figures/Figure'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction, useRequest } from '../../shell/request'
import { useObstacle } from '../dialogs/use-obstacle'

/**
 * Taken from the channel's own result, so a change in what the channel answers shows up here when
 * types are checked.
 */
type Known = ResultOf<'credit:late-interest:settings'>
type SettingsDialogProps = { onClose(): void; onDone(): void }

/** What paying late costs. */
export function LateInterestDialog(props: SettingsDialogProps) {
  const settings = useRequest('credit:late-interest:settings')
  useObstacle(settings, props.onClose)
  // The form is mounted with its data at hand, because the draft takes its initial value from it a
  // single time.
  return settings.data ? <LateInterest {...props} known={settings.data} /> : null
}

function LateInterest({ known, onClose, onDone }: SettingsDialogProps & { known: Known }) {
  // Whatever isn't named before "rule" becomes part of the draft and is sent on saving. A further
  // figure in the answer has to be taken out here, as activatedOn is although nothing displays it;
  // otherwise it would travel back with the settings.
  const { charged, openCharged, chargedInstallments, activatedOn, ...rule } = known
  // "rule" remains what was loaded, and each setting is marked as changed by comparing the draft
  // with it.
  const [next, setNext] = useState(rule)
  // Takes the latest draft as its base, so that changing the rate keeps a mode chosen just before.
  const edit = (change: Partial<typeof rule>) => setNext(before => ({ ...before, ...change }))
  // "applied" counts installments and "amount" is money; both come from the answer to the save,
  // not from the figures loaded earlier.
  const save = useAction('credit:late-interest:settings-save', ({ applied, amount }) => {
    // The answer doesn't tell here whether charging is on, so that is taken from the draft.
    notify(savedMessage(next.enabled, applied, amount), 'success', 8000)
    onDone()
  })
  // The fields show the draft. applyExisting is a boolean, but a select deals in text, so it is
  // offered as 0 or 1 and turned back by comparing with '1'.
  const { enabled, rate, mode, graceDays, applyExisting } = next
  return (
    <Dialog
      title="Juros automáticos por atraso"
      wide
      className="credit-settings"
      busy={save.busy}
      onClose={onClose}
      onSubmit={() => save(next)}
      actions={
        <DialogActions busy={save.busy && 'Salvando...'} onCancel={onClose}>
          Salvar e aplicar
        </DialogActions>
      }
    >
      <p>
        <b>Mora separada dos juros combinados na venda</b>
        <br />O PDV calcula somente parcelas vencidas, registra cada aplicação na auditoria e nunca cobra novamente o
        mesmo período.
      </p>
      <section className="settings">
        <Setting wide title="Cobrança automática" changed={enabled !== rule.enabled}>
          <OnOff on={enabled} onChange={enabled => edit({ enabled })}>
            {enabled ? 'Ativada' : 'Desativada'}
          </OnOff>
        </Setting>
        <Setting wide title="Taxa de juros (%)" hint="Percentual aplicado por período" changed={rate !== rule.rate}>
          <NumberInput ariaLabel="Taxa de juros" max={100} value={rate} onValueChange={rate => edit({ rate })} />
        </Setting>
        <Setting wide title="Período da cobrança" changed={mode !== rule.mode}>
          <select
            className="input"
            value={mode}
            onChange={event => edit({ mode: event.target.value as typeof rule.mode })}
          >
            <option value="daily">Por dia de atraso</option>
            <option value="monthly">Por ciclo de 30 dias iniciado</option>
          </select>
        </Setting>
        <Setting
          wide
          title="Carência antes de cobrar"
          hint="Use 0 para cobrar desde o primeiro atraso"
          changed={graceDays !== rule.graceDays}
        >
          <NumberInput
            ariaLabel="Dias de carência"
            max={365}
            decimals={0}
            value={graceDays}
            onValueChange={graceDays => edit({ graceDays })}
          />
        </Setting>
        <Setting wide title="Parcelas que já estão vencidas" changed={applyExisting !== rule.applyExisting}>
          <select
            className="input"
            value={applyExisting ? 1 : 0}
            onChange={event => edit({ applyExisting: event.target.value === '1' })}
          >
            <option value={0}>Começar a contar a partir de agora</option>
            <option value={1}>Calcular também o atraso já acumulado</option>
          </select>
        </Setting>
      </section>
      <div className="figures three">
        <Figure name="JÁ LANÇADO">{moneyText(charged)}</Figure>
        <Figure name="AINDA EM ABERTO">{moneyText(openCharged)}</Figure>
        <Figure name="PARCELAS COM MORA">{chargedInstallments}</Figure>
      </div>
      <small className="quiet">
        Defina a taxa conforme o contrato da empresa e a legislação aplicável. Alterar ou desativar a regra não apaga
        juros já registrados.
      </small>
      <Notice type="error">{save.error}</Notice>
    </Dialog>
  )
}

/**
 * The order matters: switched off comes first, whatever the counts say. Switched on with 3
 * installments updated, it names the 3 and their total; switched on with 0, it says that charges
 * will follow the due dates.
 */
function savedMessage(enabled: boolean, applied: number, amount: number): string {
  if (!enabled) return 'Juros automáticos por atraso desativados. Valores já lançados foram preservados.'
  if (applied > 0) return `Juros automáticos salvos. ${applied} parcela(s) atualizada(s), total de ${currency(amount)}.`
  return 'Juros automáticos ativados. A cobrança será atualizada conforme o vencimento.'
}
