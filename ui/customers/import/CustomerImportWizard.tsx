import '../../shell/kit/record/record.css'
import '../../../assets/styles/review.css'
import { FileSpreadsheet } from 'lucide-react'
import type { CustomerImportKind } from '../../../main/customers/import/channels'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../shell/kit/dialogs/press-corner'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { Notice } from '../../shell/kit/notices/Notice'
import { AccountsCheck } from './AccountsCheck'
import { Agreement } from './Agreement'
import { cards, kinds } from './cards'
import { LineButton } from './LineButton'
import { SheetCheck } from './SheetCheck'
import { SheetResult } from './SheetResult'
import { SheetSums } from './SheetSums'
import { holdsAccounts, type Sheets, useSheets } from './use-sheets'

/** Spreadsheets on their way into the shop: what each will change is read before anything is written. */
export function CustomerImportWizard({
  onClose,
  onDone,
  onlyKinds = kinds,
}: {
  onClose(): void
  /** All chosen files are in. The dialog still shows what became of them. */
  onDone(): unknown
  onlyKinds?: readonly CustomerImportKind[]
}) {
  const shown = kinds.filter(kind => onlyKinds.includes(kind))
  const sheets = useSheets(shown, onDone)
  const { chosen, done, error, finished, running } = sheets
  const busy = running || !!sheets.reading
  return (
    <Modal
      title="Seus dados, no lugar certo"
      extraWide
      className="desk sheet-import"
      closeLabel="Fechar importação"
      initialFocus=".next"
      onClose={busy ? () => {} : onClose}
      onKeyDown={pressCorner}
      footer={
        <>
          <p className="quiet" role="status">
            {running
              ? 'Processando os registros…'
              : chosen.length > 0 && `${done} de ${chosen.length} arquivo(s) concluído(s)`}
          </p>
          {!finished && (
            <Button disabled={busy} onClick={onClose}>
              Fechar
            </Button>
          )}
          <Corner sheets={sheets} first={shown[0]!} onClose={onClose} />
        </>
      }
    >
      <div className="work">
        {error && (
          <Notice type="error">
            {error}
            {done > 0 &&
              ` Os ${done} arquivo(s) concluídos já foram salvos. Ao tentar novamente, eles não serão repetidos.`}
          </Notice>
        )}
        {finished && (
          <Notice type="success">
            <b>Importação concluída</b> Confira os cadastros e saldos atualizados. Os arquivos originais foram
            preservados.
          </Notice>
        )}
        {shown.map((kind, at) => {
          const sheet = sheets.sheets[kind]
          const step = `ETAPA ${at + 1}${at ? ' · OPCIONAL' : ''} · ${cards[kind].title}`
          if (sheets.reading === kind) return <Loading key={kind} text="Lendo arquivo…" />
          if (sheet?.state === 'done') return <SheetResult key={kind} step={step} sheet={sheet} />
          if (sheet && holdsAccounts(sheet))
            return (
              <AccountsCheck
                key={sheet.token}
                step={step}
                sheet={sheet}
                lineButton={line => <LineButton sheets={sheets} sheet={sheet} line={line} />}
              />
            )
          if (sheet) return <SheetCheck key={sheet.token} step={step} sheet={sheet} sheets={sheets} />
          return (
            <EmptyState key={kind} icon={FileSpreadsheet} title={cards[kind].none} text={cards[kind].description}>
              {(at > 0 || chosen.length > 0) && (
                <Button disabled={busy || finished} onClick={() => sheets.choose(kind)}>
                  Selecionar planilha
                </Button>
              )}
            </EmptyState>
          )
        })}
      </div>
      <section className="aside" aria-label="Arquivos">
        {chosen.map(sheet => (
          <SheetSums key={sheet.kind} sheet={sheet} sheets={sheets} />
        ))}
        {!chosen.length && (
          <Head
            above="IMPORTAÇÃO DE CADASTROS E CONTAS"
            title="Sem duplicar"
            below="Atualiza cadastros e reconhece contas já importadas"
          />
        )}
        <small className="quiet">
          Telefone compartilhado não une clientes diferentes. Dívidas são associadas por documento, código ou nome
          único; casos ambíguos ficam para conferência. Baixas feitas neste PDV são preservadas.
        </small>
        {chosen.length > 0 && <Agreement of={sheets} />}
      </section>
    </Modal>
  )
}

/** What comes next: a file, its import, the way back. */
function Corner({ sheets, first, onClose }: { sheets: Sheets; first: CustomerImportKind; onClose(): void }) {
  const { chosen, invalid, error, finished, running, reading } = sheets
  const shortcut = 'Ctrl+Enter'
  if (finished)
    return (
      <NextStep shortcut={shortcut} onClick={onClose}>
        Concluir
      </NextStep>
    )
  if (!chosen.length)
    return (
      <NextStep shortcut={shortcut} busy={reading && 'Lendo arquivo…'} onClick={() => sheets.choose(first)}>
        Selecionar planilha
      </NextStep>
    )
  return (
    <NextStep
      shortcut={shortcut}
      busy={running && 'Importando…'}
      disabled={!!reading || invalid > 0}
      hint={invalid > 0 && `${invalid} linha(s) para revisar`}
      onClick={sheets.importAll}
    >
      {error ? 'Tentar novamente' : 'Importar arquivos selecionados'}
    </NextStep>
  )
}
