import '../../assets/styles/settings.css'
import './equipment.css'
import { Archive, LayoutGrid, type LucideIcon, Printer, Scale, ScanBarcode } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useSearchParams } from 'react-router'
import { ReceiptPrinterSettings } from '../printing/receipt-printer/ReceiptPrinterSettings'
import { SettingsFormContext } from '../settings/form/form'
import { Button } from '../shell/kit/buttons/Button'
import { NextStep } from '../shell/kit/buttons/NextStep'
import { MenuEntry } from '../shell/kit/choices/MenuEntry'
import { Head } from '../shell/kit/figures/Head'
import { Loading } from '../shell/kit/lists/Loading'
import { RequestFailed } from '../shell/kit/lists/RequestFailed'
import { isAdministrator } from '../shell/layout/access'
import { useShell } from '../shell/layout/shell'
import { DrawerSettings } from './DrawerSettings'
import { useLoad } from './load/use-load'
import { Overview } from './Overview'
import { ScannerTest } from './ScannerTest'
import { ScaleSettings } from './scale/ScaleSettings'
import { useEquipment } from './use-equipment'

export type Area = 'overview' | 'printer' | 'scale' | 'drawer' | 'scanner'

const areas: readonly { id: Area; title: string; line: string; Icon: LucideIcon }[] = [
  { id: 'overview', title: 'Visão geral', line: 'Status de todos os equipamentos', Icon: LayoutGrid },
  { id: 'printer', title: 'Impressora e cupom', line: 'Bobina, comprovante e teste', Icon: Printer },
  { id: 'scale', title: 'Balança', line: 'Serial, etiqueta ou peso manual', Icon: Scale },
  { id: 'drawer', title: 'Gaveta', line: 'Abertura automática e teste', Icon: Archive },
  { id: 'scanner', title: 'Leitor de código', line: 'Teste de leitura no caixa', Icon: ScanBarcode },
]

/** What hangs on this computer. `children` stand above it, where another screen shows it as one of its parts. */
export function EquipmentScreen({ children }: { children?: ReactNode }) {
  const equipment = useEquipment()
  const load = useLoad()
  const { form, loaded, failure, busy } = equipment
  const changes = equipment.changes + load.changes
  const [query] = useSearchParams()
  const wanted = areas.find(({ id }) => id === query.get('section'))?.id
  const [area, setArea] = useState<Area>(wanted ?? 'overview')
  const [printerSeen, setPrinterSeen] = useState(area === 'printer')
  const maySave = isAdministrator(useShell('operator').operator)
  const off = busy !== ''
  const onCable = area === 'scale' && form.text('scale_mode', 'barcode') === 'serial'
  const scaleOff = onCable && form.text('scale_enabled') !== '1'

  // A notice leads here while the screen is open already.
  useEffect(() => {
    if (wanted) setArea(wanted)
  }, [wanted])

  function open(next: Area) {
    if (area === 'printer' && next !== area) equipment.refresh()
    if (next === 'printer') setPrinterSeen(true)
    setArea(next)
  }

  const index = (
    <nav className="index equipment-index" aria-label="Equipamentos">
      <div className="menu">
        {areas.map(({ id, title, line, Icon }) => (
          <MenuEntry
            key={id}
            icon={Icon}
            small={line}
            aria-current={id === area ? 'page' : undefined}
            onClick={() => open(id)}
          >
            {title}
          </MenuEntry>
        ))}
      </div>
    </nav>
  )
  const above = (
    <>
      {children}
      <Head
        level={children ? 2 : 1}
        above="CENTRAL DE EQUIPAMENTOS"
        title="Impressora, balança, gaveta e leitor em um só lugar"
        below="As configurações físicas do caixa ficam centralizadas aqui, sem opções repetidas em outras telas."
      >
        {/* The printer's own form asks anew by itself. */}
        {area !== 'printer' && (
          <Button busy={busy === 'load'} disabled={off} onClick={equipment.load}>
            Atualizar status
          </Button>
        )}
      </Head>
    </>
  )

  return (
    <>
      {/* Out of sight, not gone: it saves by itself, and keeps what was typed. */}
      {printerSeen && (
        <div className="equipment-printer" hidden={area !== 'printer'}>
          <ReceiptPrinterSettings index={index}>{above}</ReceiptPrinterSettings>
        </div>
      )}
      {area !== 'printer' && (
        <SettingsFormContext value={form}>
          <main className="split equipment">
            {index}
            <div className="work" key={area}>
              {above}
              {!loaded ? (
                failure ? (
                  <RequestFailed error={failure} onRetry={equipment.load} />
                ) : (
                  <Loading />
                )
              ) : area === 'overview' ? (
                <Overview of={equipment} onOpen={open} />
              ) : area === 'scale' ? (
                <ScaleSettings of={equipment} load={load} />
              ) : area === 'drawer' ? (
                <DrawerSettings />
              ) : (
                <ScannerTest />
              )}
            </div>
            <footer>
              <p className="two">
                <strong>{changes ? `${changes} alteração(ões) por salvar` : 'Equipamentos deste computador'}</strong>
                <small className="quiet">
                  {!maySave
                    ? 'Somente o proprietário ou um administrador salva os equipamentos.'
                    : scaleOff
                      ? 'Para testar a balança, ative a integração ou use Detectar e conectar.'
                      : 'Valem somente neste computador.'}
                </small>
              </p>
              {area === 'drawer' && (
                <Button
                  busy={busy === 'drawer' && 'Enviando...'}
                  disabled={off || !loaded}
                  onClick={equipment.testDrawer}
                >
                  Salvar e testar abertura
                </Button>
              )}
              {onCable && (
                <Button
                  busy={busy === 'scale' && 'Conectando...'}
                  disabled={off || !loaded || scaleOff}
                  onClick={equipment.testScale}
                >
                  Salvar e testar balança
                </Button>
              )}
              <NextStep
                busy={busy === 'save' && 'Salvando...'}
                disabled={off || !loaded}
                onClick={() => equipment.save(load.save)}
              >
                Salvar equipamentos
              </NextStep>
            </footer>
          </main>
        </SettingsFormContext>
      )}
    </>
  )
}
