/*
 * Lets a shop choose up to two kitchen printers, their paper, the copies and what prints by
 * itself. The loaded config is the base, a draft holds only the fields touched since, and the two
 * merged are what the controls show. Saving sends the merged config and takes the answer as the
 * new base. Saving and testing go through one `run`, whose `busy` key tells which of them is under
 * way and disables the buttons of both.
 */
import { useState } from 'react'
import { printerKey } from '../../../common/printing/printer-names'
import type { ResultOf } from '../../../main/program/channels'
import { useForm } from '../../settings/form/form'
import { changesOf } from '../../shell/changes'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import { Loading } from '../../shell/kit/lists/Loading'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'
import { KitchenPrinter } from './KitchenPrinter'

/**
 * Taken from the channel's result, so what is loaded, drafted and sent back keeps one shape.
 */
export type KitchenConfig = ResultOf<'delivery:printer:config'>
export type Slot = '1' | '2'

/** A shop that prepares nothing has no kitchen to print in. */
export function KitchenPrinterSettings() {
  // An unset value counts as off, just like '0'; anything else mounts the printers.
  const kitchen = useForm().raw('restaurant_kitchen_enabled')
  return kitchen === undefined || kitchen === '0' ? null : <Printers />
}

/**
 * Kept apart from the check above so that the config is requested only once this is mounted, which
 * a shop without a kitchen never reaches.
 */
function Printers() {
  const loaded = useRequest('delivery:printer:config')
  // Empty until the first save; from then on the answer of the latest save stands in for the
  // loaded config.
  const [saved, setSaved] = useState<KitchenConfig>()
  const [draft, setDraft] = useState<Partial<KitchenConfig>>({})
  const { busy, run } = useRun()
  // The company's rules are the Host's; the printers are this computer's.
  const { managedTerminal } = useShell('managedTerminal')
  const stored = saved ?? loaded.data

  // These early returns must stay below the hooks, which React needs in the same order on each
  // render.
  if (loaded.error)
    return (
      <section>
        <Head title="Impressão da cozinha" below={loaded.error}>
          <Button onClick={loaded.reload}>Tentar novamente</Button>
        </Head>
      </section>
    )
  if (!stored) return <Loading title="Carregando impressoras..." />

  // The draft wins over the stored value: stored copies of 1 with a draft of `{ copies: 2 }` show
  // and save 2.
  const config = { ...stored, ...draft }
  // Only its keys matter here: a field found in it is marked as changed.
  const changes = changesOf<KitchenConfig>(draft, stored)
  // Built on the latest draft, not on the one of this render, so two quick changes to different
  // fields are both kept.
  const change = (part: Partial<KitchenConfig>) => setDraft(now => ({ ...now, ...part }))
  // `config` is the one of the render in which the button was pressed. The whole of it is sent,
  // and afterwards the draft is compared with that same object, so a field altered during the wait
  // remains in the draft.
  const save = () =>
    run('save', async () => {
      setSaved(await rendererApi.invoke('delivery:printer:save', config))
      // What was chosen meanwhile is not saved yet.
      setDraft(now => changesOf<KitchenConfig>(now, config))
      notify(
        'Impressoras da cozinha salvas. O cupom do cliente continua usando a configuração fiscal/não fiscal separada.',
      )
    })
  const print = (slot: Slot) =>
    run(`test-${slot}`, async () => {
      // Only the slot number travels, not the draft, so an unsaved choice of printer has no part
      // in the test.
      const { printers, results } = await rendererApi.invoke('delivery:printer:test', { printerSlot: slot })
      // Without a printer name in the first result, `took` falls back to `asked` and the test
      // counts as sent to the printer asked for. With 'A' asked and 'B' in the result, the warning
      // names both.
      const [asked = '', took = asked] = [printers[0], results[0]?.printerName]
      if (printerKey(took) === printerKey(asked)) notify(`Teste enviado para a impressora ${slot}.`)
      else notify(`A impressora “${asked}” recusou o teste; o papel saiu em “${took}”.`, 'warning')
    })
  // The literal types let `field` index the config and serve as the key of the change.
  const switches = [
    ['autoPrintLocal', 'Imprimir pedidos locais automaticamente', 'Caixa, mesa e comanda.'],
    ['autoPrintOnline', 'Imprimir pedidos online automaticamente', 'Quando chegarem ao PDV.'],
    ['showPrices', 'Mostrar preços na cozinha', 'Normalmente fica desativado.'],
  ] as const

  return (
    <section className="settings">
      <div className="wide">
        <Head
          title="Cozinha separada do comprovante"
          below="Configure até duas impressoras. O pedido da cozinha não leva dados fiscais e destaca observações dos itens."
        >
          <Button busy={busy === 'save' && 'Salvando...'} disabled={busy !== ''} onClick={save}>
            Salvar cozinha
          </Button>
        </Head>
      </div>
      {(['1', '2'] as const).map(slot => (
        <KitchenPrinter
          key={slot}
          slot={slot}
          config={config}
          changed={`printer${slot}` in changes || `printer${slot}Width` in changes}
          onChange={change}
        >
          <Button
            busy={busy === `test-${slot}` && 'Imprimindo...'}
            disabled={busy !== '' || !config[`printer${slot}`]}
            onClick={() => print(slot)}
          >
            Imprimir teste {slot}
          </Button>
        </KitchenPrinter>
      ))}
      {switches.map(([field, title, hint]) => (
        <Setting key={field} title={title} hint={hint} changed={field in changes} locked={managedTerminal}>
          <OnOff on={config[field]} disabled={managedTerminal} onChange={on => change({ [field]: on })} />
        </Setting>
      ))}
      <Setting title="Vias" changed={'copies' in changes}>
        <select
          className="input"
          value={config.copies}
          onChange={event => change({ copies: Number(event.target.value) })}
        >
          <option value={1}>1 via</option>
          <option value={2}>2 vias</option>
          <option value={3}>3 vias</option>
        </select>
      </Setting>
    </section>
  )
}
