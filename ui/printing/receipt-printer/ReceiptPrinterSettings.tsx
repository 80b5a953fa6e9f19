/*
 * Puts together the page for the receipt printer: connection, paper and content on one side, the
 * preview on the other, and the buttons for testing and saving below. One hook holds the form, the
 * loading, the preview and the actions. The form goes down to the sections through context, while
 * the preview and the buttons get their values and handlers directly. An edit in a section
 * therefore shows at once in whatever else reads the form.
 */
import '../../../assets/styles/settings.css'
import '../../../assets/styles/printing.css'
import type { ReactNode } from 'react'
import { SettingsFormContext } from '../../settings/form/form'
import { Remark } from '../../settings/form/Remark'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { Loading } from '../../shell/kit/lists/Loading'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { ConnectionSection } from './ConnectionSection'
import { ContentSection } from './ContentSection'
import { PaperSection } from './PaperSection'
import { Preview } from './Preview'
import { usePrinterSettings } from './use-printer-settings'

/** The receipt printer of this computer, with the receipt beside it. `index` leads to the other equipment. */
export function ReceiptPrinterSettings({ index, children }: { index?: ReactNode; children?: ReactNode }) {
  // Called once for the whole page, so that sections, preview and buttons share one form. The
  // sections call `useForm`, which is why they have to stay inside the context provider below.
  const printer = usePrinterSettings()
  const { form, loaded, failure, busy, preview } = printer
  // One key stands for the work under way, such as 'load', 'preview' or 'save'. Any key turns off
  // the buttons for loading, refreshing, testing and saving, so these cannot be started over each
  // other, and each button compares the key with its own to show its progress.
  const off = busy !== ''
  // `loaded` is asked before `failure`, so settings that are already there stay on screen when a
  // failure is reported later; only without them does the retry appear, and it calls the same
  // `load`. The preview and the footer stand outside this choice and are drawn from the start,
  // their buttons disabled until the settings are loaded. Paper and margin for the preview come
  // straight from the form, so an unsaved change from '80' to '58' narrows the paper immediately,
  // while the HTML on it changes only when the hook supplies another. With `children` above it,
  // the heading drops to level 2.
  return (
    <SettingsFormContext value={form}>
      <main className="split receipt-printer">
        {index}
        <div className="work receipt-settings">
          {children}
          <Head
            level={children ? 2 : 1}
            above="CENTRAL DE IMPRESSÃO"
            title="Cupom térmico 58 e 80 mm"
            below="Escolha a impressora e veja uma prévia com nomes, quantidades e valores organizados antes de usar no caixa."
          >
            <Button busy={busy === 'load'} disabled={off} onClick={printer.load}>
              Atualizar
            </Button>
          </Head>
          {loaded ? (
            <>
              <ConnectionSection connected={printer.connected} />
              {form.text('printer_transport', 'windows') === 'windows' && (
                <div className="driver-guide">
                  <Remark title="Impressão pelo driver do Windows.">
                    Escolha a bobina de 58 ou 80 mm e habilite o corte ao fim do documento nas preferências do driver.
                    Salve a configuração antes de testar o papel.
                  </Remark>
                  <Button onClick={printer.openPreferences}>Preferências do driver</Button>
                </div>
              )}
              <PaperSection onEconomic={printer.economise} />
              <ContentSection />
              <Remark>
                Se sair em branco, confira também a página de teste do Windows. Se ela estiver em branco, verifique o
                papel térmico, o lado de impressão e o driver da impressora. Se o Windows imprimir normalmente, confira
                o papel nas preferências do driver. O envio para a fila não confirma a impressão no papel. Se sair torto
                ou cortado, confira 58/80 mm no Windows e teste o modo ESC/POS somente se a impressora aceitar esse
                protocolo. O modo escolhido vale também para vendas, orçamentos e conferência.
              </Remark>
            </>
          ) : failure ? (
            <RequestFailed error={failure} onRetry={printer.load} />
          ) : (
            <Loading />
          )}
        </div>
        <Preview
          html={preview.html}
          state={preview.state}
          paper={form.text('printer_width', '80')}
          marginMm={Number(form.text('printer_margin_mm', '1'))}
          busy={busy === 'preview'}
          disabled={off || !loaded}
          onRefresh={printer.refreshPreview}
        />
        <footer>
          <Button busy={busy === 'test' && 'Imprimindo...'} disabled={off || !loaded} onClick={printer.test}>
            Salvar e imprimir teste curto
          </Button>
          <Button
            busy={busy === 'test-sale' && 'Imprimindo venda...'}
            disabled={off || !loaded}
            onClick={printer.testSale}
          >
            Testar cupom real de venda
          </Button>
          <NextStep busy={busy === 'save' && 'Salvando...'} disabled={off || !loaded} onClick={printer.save}>
            Salvar configuração
          </NextStep>
        </footer>
      </main>
    </SettingsFormContext>
  )
}
