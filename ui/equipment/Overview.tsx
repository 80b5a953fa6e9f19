import { CircleCheck, CircleMinus, type LucideIcon, TriangleAlert } from 'lucide-react'
import { useForm } from '../settings/form/form'
import { Icon } from '../shell/kit/buttons/Icon'
import { Head } from '../shell/kit/figures/Head'
import type { Area } from './EquipmentScreen'
import type { Equipment } from './use-equipment'

const states = { ready: CircleCheck, warning: TriangleAlert, muted: CircleMinus } satisfies Record<string, LucideIcon>
type Card = { area: Area; label: string; state: keyof typeof states; line: string; detail: string }

const kilograms = new Intl.NumberFormat('pt-BR', { minimumFractionDigits: 3, maximumFractionDigits: 3 })

/** How each device stands, and where it is set up. */
export function Overview({ of: { scale, printer }, onOpen }: { of: Equipment; onOpen(area: Area): void }) {
  const { text } = useForm()
  const missing = printer.configured && !printer.found
  const paperless = !printer.configured && printer.virtualOnly
  const scaleOn = text('scale_enabled') === '1'
  const drawerOn = text('drawer_enabled') === '1'
  const cards: Card[] = [
    {
      area: 'printer',
      label: 'IMPRESSORA',
      state: missing || paperless ? 'warning' : 'ready',
      line: missing
        ? 'Configurada, mas não encontrada'
        : printer.configured
          ? 'Pronta para imprimir'
          : paperless
            ? 'Somente impressora virtual encontrada'
            : 'Padrão do Windows',
      detail: printer.selected || printer.defaultPrinter || `${printer.count} impressora(s) detectada(s)`,
    },
    {
      area: 'scale',
      label: 'BALANÇA',
      state: scale.connected ? 'ready' : scaleOn ? 'warning' : 'muted',
      line: scale.connected ? 'Conectada' : scaleOn ? 'Aguardando conexão' : 'Integração desativada',
      detail: scale.connected
        ? `${scale.port || text('scale_serial_port', 'Porta serial')} • ${kilograms.format(scale.weight)} kg`
        : scale.lastError || 'Serial, etiqueta ou peso manual',
    },
    {
      area: 'drawer',
      label: 'GAVETA',
      state: drawerOn ? 'ready' : 'muted',
      line: drawerOn ? 'Abertura automática ativada' : 'Desativada',
      detail:
        text('drawer_method') === 'network'
          ? `${text('drawer_host', 'IP não informado')}:${text('drawer_port', '9100')}`
          : text('drawer_share', 'Ligada à impressora do caixa'),
    },
    {
      area: 'scanner',
      label: 'LEITOR DE CÓDIGO',
      state: 'ready',
      line: 'Pronto para leitor USB',
      detail: 'Funciona como teclado no campo de busca do PDV',
    },
  ]
  return (
    <>
      <div className="figures">
        {cards.map(({ area, label, state, line, detail }) => (
          <button key={area} type="button" data-state={state} onClick={() => onOpen(area)}>
            <small>
              {label}
              <Icon of={states[state]} />
            </small>
            <b>{line}</b>
            <small>{detail}</small>
          </button>
        ))}
      </div>
      <section>
        <Head
          title="Configuração sem duplicidade"
          below="Configurações gerais cuidam da empresa e da operação. Tudo que conecta ao computador fica nesta Central de Equipamentos."
        />
        <ol className="bill">
          <li>1. Escolha e teste a impressora</li>
          <li>2. Configure a balança, quando usar peso</li>
          <li>3. Ative a gaveta compatível</li>
          <li>4. Teste o leitor de código</li>
        </ol>
      </section>
    </>
  )
}
