/*
 * Lets a store look up a domain name and ask for it, then shows how that request stands. Whether a
 * name is known decides the whole view: without one there is an input with a check beside it and
 * the request at the foot, with one there is its standing and a button to read it again. The name
 * comes from the answer to a request just sent, or else from what was read. Check and request
 * share one write action, so neither button can be pressed while the other's call is under way.
 */
import './panels.css'
import { useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction, useRequest } from '../../shell/request'
import { formatIsoDate } from '../../shell/words/dates'

/**
 * Only these two statuses have wording of their own; the rest fall back to `inReview`.
 */
const standings = {
  active: { type: 'success', text: 'Domínio ativo' },
  paused: { type: 'warning', text: 'Vínculo pausado' },
} as const
/**
 * Also covers a request that has no status yet.
 */
const inReview = { type: undefined, text: 'Solicitação em análise' }

/** A name of the store's own. Whoever runs the cloud buys it by hand: here it is only asked for. */
export function StoreDomainPanel() {
  const read = useRequest('commerce433:request', { path: 'domain' })
  const write = useAction('commerce433:request')
  // Both calls go through the same `write`, whose `busy` doesn't say which one is running. This
  // remembers the path, so that only the pressed button shows itself busy while both are disabled.
  const [writing, setWriting] = useState<'domain' | 'domain/check'>()
  const [typed, setTyped] = useState('')
  // The message is kept together with the name it speaks of and is shown only while that name
  // equals the trimmed input.
  const [checked, setChecked] = useState({ name: '', message: '' })
  // The domain as answered to a request just sent. It takes precedence over what was read, so the
  // view switches to the standing without a second read.
  const [asked, setAsked] = useState<unknown>()
  // One ref for two buttons: whichever `NextStep` is rendered at the foot takes it, and
  // `useListKeys` gets that one as the next step.
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })

  const domain = recordOf(asked ?? read.data?.domain)
  const name = textOf(domain.domain)
  const wanted = typed.trim()
  const isBusy = (path: typeof writing) => write.busy && writing === path

  // Sends the trimmed name, and hands the answer back to the caller. Both callers leave their
  // state as it was when there is none, and the notice then shows `write.error`.
  function send(path: NonNullable<typeof writing>) {
    setWriting(path)
    return write({ path, method: 'POST', data: { domain: wanted } })
  }
  // `wanted` is the name as it stood when the call began. If "minhaloja" is checked and the input
  // reads "minhaloja2" by the time the answer arrives, the answer is filed under "minhaloja" and
  // stays hidden. Enter alone leads here; with Ctrl it is left to the request button, whose
  // shortcut it is.
  async function checkName() {
    const answer = await send('domain/check')
    if (answer) setChecked({ name: wanted, message: textOf(answer.message) })
  }
  async function askForName() {
    const answer = await send('domain')
    if (!answer) return
    setAsked(answer.domain)
    notify('Solicitação enviada à administração.')
  }
  // The answer held in `asked` must go first, since it would otherwise keep covering whatever the
  // new read brings.
  function reload() {
    setAsked(undefined)
    read.reload()
  }

  // The cast only satisfies the compiler. A status outside the table yields `undefined` at run
  // time, and that is what the fallback catches.
  const standing = standings[domain.status as keyof typeof standings] ?? inReview
  return (
    <>
      <div className="work store-panel">
        <Head
          level={1}
          above="UM ENDEREÇO SÓ SEU"
          title="Seu domínio .com.br"
          below="A administração confere e compra o domínio manualmente."
        />
        <Notice type="error">{write.error || read.error}</Notice>
        {name ? (
          <section>
            <Head
              title={name}
              below={
                domain.status === 'active'
                  ? 'Seu domínio abre a sua loja. O endereço original continua disponível.'
                  : 'A administração recebeu o pedido. Após a compra, serão configurados o DNS, HTTPS e o vínculo da sua loja.'
              }
            >
              <Tag type={standing.type}>{standing.text}</Tag>
            </Head>
            {textOf(domain.expires_on) && <p>Renovação do registro: {formatIsoDate(domain.expires_on)}</p>}
          </section>
        ) : (
          <div className="store-domain">
            <Field
              label="Domínio desejado"
              hint={<span role="status">{checked.name === wanted && checked.message}</span>}
            >
              <input
                className="input"
                placeholder="minhaloja.com.br"
                autoComplete="off"
                spellCheck={false}
                maxLength={80}
                value={typed}
                onChange={event => {
                  // Kept as typed, spaces included; trimming happens in `wanted`, so the input
                  // never changes under the user's hands.
                  setTyped(event.target.value)
                  // Without this, typing another name and then returning to the first would bring
                  // its old answer back without a new check.
                  setChecked({ name: '', message: '' })
                }}
                onKeyDown={event => event.key === 'Enter' && !event.ctrlKey && wanted && checkName()}
              />
            </Field>
            <Button busy={isBusy('domain/check')} disabled={write.busy || !wanted} onClick={checkName}>
              Consultar domínio
            </Button>
          </div>
        )}
        <p className="remark">
          A consulta não reserva o domínio. Alterações de domínio e do endereço da loja são feitas pela administração,
          somente para esta empresa.
        </p>
      </div>
      <footer>
        {name ? (
          <NextStep ref={corner} shortcut="Ctrl+Enter" busy={read.busy} onClick={reload}>
            Atualizar situação
          </NextStep>
        ) : (
          <NextStep
            ref={corner}
            shortcut="Ctrl+Enter"
            busy={isBusy('domain')}
            disabled={write.busy || (read.busy && !read.data) || !wanted}
            hint={wanted}
            onClick={askForName}
          >
            Solicitar domínio
          </NextStep>
        )}
      </footer>
    </>
  )
}
