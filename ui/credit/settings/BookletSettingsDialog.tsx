/*
 * Loads the booklet settings of the company and lets them be edited as a draft until they are
 * saved. The outer dialog waits for the data, and the inner one copies it into state, so that
 * "known" stays the measure against which each field is marked as changed. Saving sends the draft
 * together with the administrator's PIN; success notifies and calls onDone, while an error appears
 * at the PIN field and in the notice at the foot.
 */
import { useState } from 'react'
import { textOf } from '../../../common/fields'
import type { BookletProvider, BookletSettings } from '../../../main/credit/booklet/types'
import { digitsIn, PinField } from '../../cash/form/PinField'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Tag } from '../../shell/kit/figures/Tag'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction, useRequest } from '../../shell/request'
import { useObstacle } from '../dialogs/use-obstacle'

/**
 * The values are what is stored and sent, the words are what the select shows, in this order.
 */
const providers: readonly [BookletProvider, string][] = [
  ['auto', 'Automático + contingência manual'],
  ['mercadopago', 'Mercado Pago'],
  ['pagbank', 'PagBank'],
  ['stone', 'Stone'],
  ['manual', 'PIX manual'],
]

type BookletSettingsDialogProps = { onClose(): void; onDone(): void }

/** How the company's booklets are made, and how they are paid. */
export function BookletSettingsDialog(props: BookletSettingsDialogProps) {
  const settings = useRequest('credit:booklet:settings')
  // Gets the whole request and the way to close, since nothing is drawn here while there is no
  // data.
  useObstacle(settings, props.onClose)
  // Booklets must not mount before the data is there: its state takes "known" as the initial value
  // once and doesn't follow it later.
  return settings.data ? <Booklets {...props} known={settings.data} /> : null
}

/**
 * The form itself. Edits stay in this component until it is submitted, so cancelling leaves the
 * stored settings as they were.
 */
function Booklets({ known, onClose, onDone }: BookletSettingsDialogProps & { known: BookletSettings }) {
  const [next, setNext] = useState(known)
  // Merges into the latest draft and not the one of this render, so two edits in quick succession
  // don't undo each other.
  const edit = (change: Partial<BookletSettings>) => setNext(before => ({ ...before, ...change }))
  const save = useAction('credit:booklet:settings-save', () => {
    notify('Configurações do carnê salvas para esta empresa.')
    onDone()
  })

  // One switch for a yes-or-no setting. The hint follows the draft, so it changes with the switch,
  // while the mark compares the draft with what was loaded and goes away when the switch is put
  // back.
  const choice = (name: 'defaultEnabled' | 'coverEnabled' | 'sendWhatsapp', title: string, on: string, off: string) => (
    <Setting title={title} hint={next[name] ? on : off} changed={next[name] !== known[name]}>
      <OnOff on={next[name]} onChange={value => edit({ [name]: value })} />
    </Setting>
  )
  // The same for a line of text; "most" limits what can be typed.
  const text = (name: 'supportPhone' | 'socials', label: string, most: number) => (
    <Field label={label} changed={next[name] !== known[name]}>
      <input
        className="input"
        maxLength={most}
        autoComplete="off"
        value={next[name]}
        onChange={event => edit({ [name]: event.target.value })}
      />
    </Field>
  )
  // The stored interval is added so that the select can show it even if it isn't a usual one: 20
  // gives 15, 30, 45, 60, 20. A stored 30 is already there, and the set drops the second one.
  const intervals = [...new Set([15, 30, 45, 60, known.intervalDays])]
  return (
    <Dialog
      title="Configuração profissional do carnê"
      extraWide
      className="credit-settings"
      busy={save.busy}
      onClose={onClose}
      onSubmit={values => {
        // The draft also carries what was loaded just for display, such as whether Stone is
        // connected. Those flags end up in "texts" and go no further, because the request is put
        // together field by field. A new setting must therefore be named here, too, or it is never
        // sent.
        const { defaultEnabled, provider, intervalDays, coverEnabled, sendWhatsapp, instructions, ...texts } = next
        const { supportPhone, socials } = texts
        // The PIN is read from the submitted form and never enters the draft.
        const pin = digitsIn(values, 'pin')
        const choices = { defaultEnabled, provider, intervalDays, coverEnabled, sendWhatsapp }
        // Instructions pass through textOf first; the other two texts go as they were typed.
        save({ ...choices, instructions: textOf(instructions), supportPhone, socials, pin })
      }}
      actions={
        <DialogActions busy={save.busy && 'Salvando...'} onCancel={onClose}>
          Salvar configuração
        </DialogActions>
      }
    >
      <p>
        <b>Capa, quatro parcelas por A4 e PIX com contingência</b>
        <br />
        Cada empresa escolhe seu padrão. Os juros continuam opcionais em cada venda e podem ficar em 0%.
      </p>
      <section className="settings">
        {choice(
          'defaultEnabled',
          'Criar carnê por padrão',
          'Sim, deixar marcado no checkout',
          'Não, ativar somente quando precisar',
        )}
        <Setting title="PIX preferencial" changed={next.provider !== known.provider}>
          <select
            className="input"
            value={next.provider}
            onChange={event => edit({ provider: event.target.value as BookletProvider })}
          >
            {providers.map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </select>
        </Setting>
        {choice('coverEnabled', 'Capa do carnê', 'Imprimir capa profissional', 'Somente folhas de parcelas')}
        <Setting title="Intervalo padrão" changed={next.intervalDays !== known.intervalDays}>
          <select
            className="input"
            value={next.intervalDays}
            onChange={event => edit({ intervalDays: Number(event.target.value) })}
          >
            {intervals.map(days => (
              <option key={days} value={days}>
                {days} dias
              </option>
            ))}
          </select>
        </Setting>
        {choice('sendWhatsapp', 'WhatsApp automático', 'Enviar quando criar/pagar/vencer', 'Somente envio manual')}
      </section>
      <div className="fields">
        {text('supportPhone', 'Número de atendimento', 80)}
        {text('socials', 'Redes sociais / site', 500)}
        <Field label="Mensagem / instruções de pagamento" full changed={next.instructions !== known.instructions}>
          <textarea
            className="input"
            rows={4}
            maxLength={1500}
            value={next.instructions}
            onChange={event => edit({ instructions: event.target.value })}
          />
        </Field>
      </div>
      <p className="tags">
        <Ready
          name="PIX manual"
          is={known.manualPixConfigured}
          yes="Contingência pronta"
          no="Configure a chave em Pagamentos"
        />
        <Ready
          name="Mercado Pago"
          is={known.mercadoPagoConnected}
          yes="Baixa automática pronta"
          no="Será usado o PIX manual"
        />
        <Ready name="Stone" is={known.stoneConnected} yes="Baixa automática pronta" no="Configure em Pagamentos" />
      </p>
      <PinField name="pin" label="PIN do administrador" refusal={save.error} />
      <Notice type="error">{save.error}</Notice>
    </Dialog>
  )
}

/**
 * A tag telling whether a way of being paid is set up. It is given the loaded settings and not the
 * draft, so choosing another provider above doesn't change it.
 */
const Ready = ({ name, is, yes, no }: { name: string; is: boolean; yes: string; no: string }) => (
  <Tag type={is ? 'success' : 'warning'}>
    {name}: {is ? yes : no}
  </Tag>
)
