/*
 * Edits the rules for crediting sales: two switches, a default commission, and a form that sets
 * one commission for the active vendors at once. The switches and the default go through the save
 * function handed in with the settings, while the bulk form calls its own channel and then tells
 * the parent through onChanged. What is typed stays in local state until it is confirmed by
 * leaving the field or submitting the form.
 */
import { useRef, useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { OnOff } from '../../../shell/kit/choices/OnOff'
import { Setting } from '../../../shell/kit/choices/Setting'
import { leadToCorner } from '../../../shell/kit/dialogs/press-corner'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { numberText } from '../../../shell/kit/fields/number-text'
import { notify } from '../../../shell/kit/notices/notify'
import type { VendorSettingsState } from './use-vendor-settings'
import { commissionOf } from './vendor'

export function VendorSettings({
  settings: { values, save },
  vendors,
  mayEdit,
  onChanged,
}: {
  settings: VendorSettingsState
  /** How many there are, once that is known. */
  vendors: number | undefined
  /**
   * Governs the bulk form only; the switches and the default commission are drawn regardless.
   */
  mayEdit: boolean
  onChanged(): void
}) {
  // Null means nothing is being typed, and the field then shows the stored value.
  const [commission, setCommission] = useState<number | null>(null)
  // A ref, because the key handler sets it and the blur handler must read it at once, without a
  // render between.
  const dropped = useRef(false)
  // Settings are kept as text; what does not parse as a number counts as 0.
  const stored = Number(values.vendors_default_commission) || 0
  const onOff = (key: 'vendors_enabled' | 'vendors_ask_cart') => (
    <OnOff on={values[key] === '1'} onChange={on => save({ [key]: on ? '1' : '0' })} />
  )

  return (
    <div className="settings vendor-settings">
      <Setting title="Liberar sistema de vendedores" hint="Permite vincular vendedor à venda e calcular comissão.">
        {onOff('vendors_enabled')}
      </Setting>
      <Setting title="Perguntar no carrinho" hint="Padrão vem como não. Ative para perguntar após CPF na nota.">
        {onOff('vendors_ask_cart')}
      </Setting>
      <Setting title="Comissão padrão (%)">
        <NumberInput
          value={commission ?? stored}
          decimals={2}
          max={100}
          ariaLabel="Comissão padrão (%)"
          onValueChange={setCommission}
          onKeyDown={({ key }) => {
            // Any other key takes the mark back, so typing on after Escape is saved again.
            dropped.current = key === 'Escape'
          }}
          onBlur={({ target }) => {
            // Emptied, it is none.
            const next = target.value ? (commission ?? stored) : 0
            // With 5 stored, leaving at 7.5 saves "7.5", an emptied field saves "0", and an
            // unchanged 5 saves nothing.
            if (!dropped.current && next !== stored) save({ vendors_default_commission: String(next) })
            dropped.current = false
            // Back to null, so the field follows the stored value again, also after Escape.
            setCommission(null)
          }}
        />
      </Setting>
      {mayEdit && <BulkCommission vendors={vendors} onChanged={onChanged} />}
    </div>
  )
}

function BulkCommission({ vendors, onChanged }: { vendors: number | undefined; onChanged(): void }) {
  const [text, setText] = useState('')
  const [busy, setBusy] = useState(false)
  // Worked out anew on each render, so the button's label and the value sent agree: "12,5" gives
  // 12.5, while "" and "101" give null.
  const commissionPercent = commissionOf(text)

  async function send() {
    if (commissionPercent === null) return notify('Informe uma comissão válida.', 'error')
    setBusy(true)
    try {
      await rendererApi.invoke('vendors:bulk-commission', { commissionPercent })
      // Emptied only after success; a failed attempt keeps the text for another try.
      setText('')
      onChanged()
      notify('Comissão aplicada a todos os vendedores ativos.')
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível aplicar a comissão.'), 'error')
    }
    // Reached after success and failure alike, since the catch does not rethrow.
    setBusy(false)
  }

  return (
    <form
      className="vendor-bulk"
      onKeyDown={leadToCorner}
      onSubmit={event => {
        // Keeps the browser from submitting the form itself and loading the page anew.
        event.preventDefault()
        send()
      }}
    >
      <input
        className="input"
        inputMode="decimal"
        autoComplete="off"
        placeholder="Aplicar % em massa"
        aria-label="Aplicar % em massa"
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <Button type="submit" busy={busy}>
        {commissionPercent !== null && vendors !== undefined
          ? `Aplicar ${numberText(commissionPercent, 2)} % a ${vendors} vendedor${vendors === 1 ? '' : 'es'}`
          : 'Aplicar em todos'}
      </Button>
    </form>
  )
}
