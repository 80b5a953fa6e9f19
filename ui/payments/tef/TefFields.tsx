/*
 * Draws the form for the terminal's configuration and holds no state itself. Values come from
 * config, which already has the unsaved edits laid over the saved ones, and an edit goes back
 * through terminal.change as a partial config. The small builders inside the component share one
 * label wrapper, so a field is marked as changed in the same way whether it is a text, a list or a
 * number. Saving is left to whoever renders the form.
 */
import type { ReactNode } from 'react'
import type { TefConfig } from '../../../main/payments/tef/config'
import { Button } from '../../shell/kit/buttons/Button'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import type { CardTerminal } from './use-card-terminal'

/**
 * The first item of each pair is the value stored in the configuration, the second is what is
 * shown. Without "as const" the values would widen to string and no longer fit the types that
 * change() takes.
 */
const managers = [
  ['paygo', 'PayGo'],
  ['sitef', 'SiTef'],
  ['linx', 'Linx TEF'],
  ['other', 'Outro homologado'],
] as const
const environments = [
  ['homologation', 'Homologação'],
  ['production', 'Produção'],
] as const
/**
 * A select deals in strings, so the boolean twoPhaseEnabled travels as '1' or '0': true shows '1',
 * and choosing '0' stores false because '0' === '1' is false.
 */
const confirmations = [
  ['1', 'Confirmar após salvar a venda'],
  ['0', 'Bridge confirma automaticamente'],
] as const
/**
 * TefSettings compares the stored value with 'mercado_pago' to decide on its Mercado Pago remark,
 * so that key must stay the same in both places.
 */
const acquirers = [
  ['', 'Escolher adquirente / conta'],
  ['mercado_pago', 'Mercado Pago'],
  ['rede', 'Rede'],
  ['cielo', 'Cielo'],
  ['stone', 'Stone'],
  ['pagbank', 'PagBank'],
  ['getnet', 'Getnet'],
  ['safrapay', 'SafraPay'],
  ['sicredi', 'Sicredi'],
  ['other', 'Outra credenciada no TEF'],
] as const

/**
 * Keeps the names of config fields whose type is a string, so a number such as timeoutSeconds or a
 * boolean such as twoPhaseEnabled cannot be handed to a plain text input by mistake.
 */
type TextKey = { [Key in keyof TefConfig]: TefConfig[Key] extends string ? Key : never }[keyof TefConfig]

/** How this computer reaches its card terminal. */
export function TefFields({ terminal, config }: { terminal: CardTerminal; config: TefConfig }) {
  const { changed, change, busy } = terminal

  // A field that is not changed gives undefined instead of false, because React would write
  // data-changed="false" and the attribute would then be present on unchanged fields too.
  const line = (field: keyof TefConfig, label: string, control: ReactNode, wide = false) => (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children.
    <label className={wide ? 'field wide' : 'field'} data-changed={field in changed || undefined}>
      {label}
      {control}
    </label>
  )
  // Returned as props and not as an element, because bridgePath needs the same input inside a
  // wrapper that also holds a button.
  const input = (field: TextKey, placeholder: string) => ({
    placeholder,
    autoComplete: 'off',
    spellCheck: false,
    value: config[field],
    onChange: ({ target }: { target: { value: string } }) => change({ [field]: target.value }),
  })
  const text = (field: TextKey, label: string, placeholder: string) =>
    line(field, label, <input className="input" {...input(field, placeholder)} />)
  // The cast on target.value holds because the options come from the same list that Value is
  // inferred from.
  const select = <Value extends string>(
    field: keyof TefConfig,
    label: string,
    options: readonly (readonly [Value, string])[],
    value: string,
    onValue: (value: Value) => void,
  ) =>
    line(
      field,
      label,
      <select className="input" value={value} onChange={({ target }) => onValue(target.value as Value)}>
        {options.map(([key, name]) => (
          <option key={key} value={key}>
            {name}
          </option>
        ))}
      </select>,
    )

  // The timeout is a whole number from 30 to 300, and the hint beneath it repeats those limits, so
  // change both together. Typing a bridge path and choosing a file end in the same draft field,
  // bridgePath.
  return (
    <div className="fields">
      {select('provider', 'Gerenciador TEF', managers, config.provider, provider => change({ provider }))}
      {line(
        'timeoutSeconds',
        'Tempo máximo (segundos)',
        <>
          <NumberInput
            ariaLabel="Tempo máximo (segundos)"
            value={config.timeoutSeconds}
            min={30}
            max={300}
            decimals={0}
            onValueChange={timeoutSeconds => change({ timeoutSeconds })}
          />
          <small className="quiet">De 30 a 300.</small>
        </>,
      )}
      {text('storeCode', 'Código da loja', 'Quando exigido pelo TEF')}
      {text('terminalCode', 'Código do terminal', 'Caixa / terminal')}
      {text('serverAddress', 'Servidor SiTef / Client Modular', 'Ex.: 127.0.0.1 ou servidor da rede')}
      {text('pinPadPort', 'Porta do Pin Pad', '0 = automática')}
      {select('environment', 'Ambiente', environments, config.environment, environment => change({ environment }))}
      {select('twoPhaseEnabled', 'Confirmação segura', confirmations, config.twoPhaseEnabled ? '1' : '0', value =>
        change({ twoPhaseEnabled: value === '1' }),
      )}
      {select('acquiringProvider', 'Quem recebe os cartões', acquirers, config.acquiringProvider, acquiringProvider =>
        change({ acquiringProvider }),
      )}
      {text('receivingAccountLabel', 'Identificação da conta recebedora', 'Ex.: Mercado Pago da Loja Centro')}
      {line(
        'bridgePath',
        'Bridge TEF (.exe ou .ps1)',
        <span className="input">
          <input {...input('bridgePath', 'C:\\\\Zandel\\\\ZandelBridge.exe')} />
          <Button look="ghost" disabled={!!busy} busy={busy === 'choose'} onClick={terminal.choose}>
            Escolher arquivo
          </Button>
        </span>,
        true,
      )}
    </div>
  )
}
