import { useState } from 'react'
import { printerKey } from '../../../common/printing/printer-names'
import type { ResultOf } from '../../../main/program/channels'
import { useForm } from '../../settings/form/form'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import { Loading } from '../../shell/kit/lists/Loading'
import { notify } from '../../shell/kit/notices/notify'
import { useOnce } from '../../shell/layout/use-once'
import { KitchenPrinter } from './KitchenPrinter'

export type KitchenConfig = ResultOf<'delivery:printer:config'>
export type Slot = '1' | '2'

/** A shop that prepares nothing has no kitchen to print in. */
export function KitchenPrinterSettings() {
  const kitchen = useForm().raw('restaurant_kitchen_enabled')
  return kitchen === undefined || kitchen === '0' ? null : <Printers />
}

function Printers() {
  const [stored, setStored] = useState<KitchenConfig | null>(null)
  const [config, setConfig] = useState<KitchenConfig | null>(null)
  const [busy, setBusy] = useState<'load' | 'save' | `test-${Slot}` | null>('load')
  const [error, setError] = useState('')

  function show(fresh: KitchenConfig) {
    setStored(fresh)
    setConfig(fresh)
  }

  async function load() {
    setBusy('load')
    setError('')
    try {
      show(await rendererApi.invoke('delivery:printer:config'))
    } catch (failure) {
      setError(errorMessage(failure))
    } finally {
      setBusy(null)
    }
  }
  useOnce(() => {
    load()
  })

  async function run(what: NonNullable<typeof busy>, step: () => Promise<void>) {
    setBusy(what)
    try {
      await step()
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    } finally {
      setBusy(null)
    }
  }

  if (error)
    return (
      <section>
        <Head title="Impressão da cozinha" below={error}>
          <Button onClick={load}>Tentar novamente</Button>
        </Head>
      </section>
    )
  if (!config || !stored) return <Loading title="Carregando impressoras..." />

  const change = (changes: Partial<KitchenConfig>) => setConfig({ ...config, ...changes })
  const changed = (field: keyof KitchenConfig) => config[field] !== stored[field]
  const save = () =>
    run('save', async () => {
      show(await rendererApi.invoke('delivery:printer:save', config))
      notify(
        'Impressoras da cozinha salvas. O cupom do cliente continua usando a configuração fiscal/não fiscal separada.',
      )
    })
  const print = (slot: Slot) =>
    run(`test-${slot}`, async () => {
      const { printers, results } = await rendererApi.invoke('delivery:printer:test', { printerSlot: slot })
      const [asked = '', took = asked] = [printers[0], results[0]?.printerName]
      if (printerKey(took) === printerKey(asked)) notify(`Teste enviado para a impressora ${slot}.`)
      else notify(`A impressora “${asked}” recusou o teste; o papel saiu em “${took}”.`, 'warning')
    })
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
          <Button busy={busy === 'save' && 'Salvando...'} disabled={busy !== null} onClick={save}>
            Salvar cozinha
          </Button>
        </Head>
      </div>
      {(['1', '2'] as const).map(slot => (
        <KitchenPrinter
          key={slot}
          slot={slot}
          config={config}
          changed={changed(`printer${slot}`) || changed(`printer${slot}Width`)}
          onChange={change}
        >
          <Button
            busy={busy === `test-${slot}` && 'Imprimindo...'}
            disabled={busy !== null || !config[`printer${slot}`]}
            onClick={() => print(slot)}
          >
            Imprimir teste {slot}
          </Button>
        </KitchenPrinter>
      ))}
      {switches.map(([field, title, hint]) => (
        <Setting key={field} title={title} hint={hint} changed={changed(field)}>
          <OnOff on={config[field]} onChange={on => change({ [field]: on })} />
        </Setting>
      ))}
      <Setting title="Vias" changed={changed('copies')}>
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
