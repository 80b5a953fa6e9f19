/*
 * Lets the user choose how goods sold by weight get their weight, and draws the settings of the
 * chosen way below. The choice is `scale_mode` in the form and not state of this component, so a
 * click changes what is drawn before anything is saved. `equipment` gives the connection shown in
 * the head and is handed on to SerialScale. `load` goes to the catalog panel, which is drawn in
 * every mode.
 */
import { SwitchSetting } from '../../settings/form/fields'
import { useForm } from '../../settings/form/form'
import { Remark } from '../../settings/form/Remark'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { ScaleCatalog518 } from '../load/ScaleCatalog518'
import type { Load } from '../load/use-load'
import type { Equipment } from '../use-equipment'
import { LabelScale } from './LabelScale'
import { SerialScale } from './SerialScale'

/**
 * The first entry is the value kept in `scale_mode`, the others are title and explanation. The
 * conditions at the end of ScaleSettings test the same strings, so a mode added here needs its
 * part there, or choosing it shows no settings.
 */
const modes = [
  ['serial', 'Automática pela porta COM', 'O peso entra sozinho no produto por quilo.'],
  ['barcode', 'Etiqueta de código de barras', 'A balança imprime código contendo peso ou valor.'],
  ['manual', 'Peso digitado', 'O operador informa o peso no checkout.'],
] as const

/** How goods that are sold by weight get their weight. */
export function ScaleSettings({ of: equipment, load }: { of: Equipment; load: Load }) {
  const form = useForm()
  // Without a stored mode 'barcode' is shown as pressed. That is only how it is read: the draft
  // gets a mode when a button is clicked.
  const chosen = form.text('scale_mode', 'barcode')
  const { connected } = equipment.scale
  return (
    <>
      <ScaleCatalog518 load={load} />
      <section>
        <Head
          title="Balança e produtos vendidos por peso"
          below="Escolha apenas um modo. As opções avançadas aparecem somente quando são necessárias."
        >
          <Tag type={connected ? 'success' : undefined}>{connected ? 'Conectada' : 'Desconectada'}</Tag>
        </Head>
        <fieldset className="scale-modes" aria-label="Modo da balança">
          {modes.map(([mode, title, line]) => (
            <button
              key={mode}
              type="button"
              className="btn"
              aria-pressed={chosen === mode}
              onClick={() => form.set({ scale_mode: mode })}
            >
              <span className="two">
                {title}
                <small>{line}</small>
              </span>
            </button>
          ))}
        </fieldset>
        <div className="settings">
          <SwitchSetting
            wide
            name="scale_enabled"
            title="Ativar integração com balança"
            hint="Desative quando todos os pesos forem informados manualmente e não houver etiqueta."
          />
        </div>
      </section>
      {chosen === 'serial' && <SerialScale of={equipment} />}
      {chosen === 'barcode' && <LabelScale />}
      {chosen === 'manual' && (
        <Remark title="Sem configuração técnica.">
          Ao selecionar um produto por quilo, o PDV abre uma janela grande para o operador informar o peso.
        </Remark>
      )}
      <Remark title="Cadastro correto do produto.">
        Use unidade KG, marque “Por peso”, informe o preço por kg e preencha o código da balança somente quando usar
        etiqueta.
      </Remark>
    </>
  )
}
