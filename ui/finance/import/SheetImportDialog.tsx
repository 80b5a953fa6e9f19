import '../../shell/kit/record/record.css'
import '../../../assets/styles/review.css'
import './import.css'
import type { ResultOf } from '../../../main/program/channels'
import { AccountsCheck, type CheckedAccounts } from '../../customers/import/AccountsCheck'
import { counted } from '../../customers/import/counts'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../shell/kit/dialogs/press-corner'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { SheetRows } from './SheetRows'
import { type SheetImport, type SheetPreview, useSheetImport } from './use-sheet-import'

/** Accounts of another program: what is in the sheet is read before anything is stored, and rows can be left out. */
export function SheetImportDialog({
  preview,
  today,
  onClose,
  onDone,
}: {
  preview: SheetPreview
  today: string
  onClose(): void
  onDone(result: ResultOf<'finance:spreadsheet:commit'>): void
}) {
  const sheet = useSheetImport(preview, onDone)
  const { busy, rows, duplicates, leftOut, store } = sheet
  const { valid, invalid } = preview.summary
  const newOut = rows.filter(({ sourceRow, duplicate }) => !duplicate && leftOut.has(sourceRow)).length
  const out = invalid + leftOut.size
  return (
    <Modal
      title="Importação inteligente de contas"
      extraWide
      className="desk sheet-import"
      initialFocus=".next"
      onClose={busy ? () => {} : onClose}
      onKeyDown={pressCorner}
      footer={
        <>
          <p className="quiet">
            <small>
              Clientes e fornecedores serão vinculados por CPF/CNPJ, código e nome. Dados vazios serão completados com a
              planilha. As dívidas aparecerão no financeiro, sem duplicar contas já importadas.
            </small>
          </p>
          <Button disabled={busy} onClick={onClose}>
            Cancelar
          </Button>
          <NextStep
            shortcut="Ctrl+Enter"
            busy={busy && 'Importando sem travar...'}
            hint={`${counted(valid - duplicates - newOut)} conta(s) nova(s)${out > 0 ? ` • ${counted(out)} de fora` : ''}`}
            onClick={store}
          >
            Confirmar importação
          </NextStep>
        </>
      }
    >
      <div className="work">
        <Notice type="error">{sheet.error}</Notice>
        <AccountsCheck step={`${counted(preview.summary.total)} LINHAS LIDAS`} sheet={checked(sheet)} />
        <SheetRows of={sheet} today={today} />
      </div>
      <Options of={sheet} />
    </Modal>
  )
}

const checked = ({ preview: { summary }, rows, duplicates, busy, processed }: SheetImport): CheckedAccounts => ({
  ...summary,
  state: busy ? 'running' : 'ready',
  processed,
  known: duplicates,
  toReview: rows
    .filter(({ valid }) => !valid)
    .map(({ sourceRow, description, warnings }) => ({
      line: sourceRow,
      text: description,
      reason: warnings.join(' '),
    })),
})

/** The file, what it comes to, and as what its rows go in. */
function Options({ of: { preview, duplicates, options, change, busy } }: { of: SheetImport }) {
  const { fileName, sheetName, headerRow, summary } = preview
  return (
    <section className="aside" aria-label="Planilha">
      <Head
        above={`Aba ${sheetName} • cabeçalho na linha ${headerRow}`}
        title={<span title={fileName}>{fileName}</span>}
      />
      <dl className="bill">
        <Line name="PRONTAS">{counted(summary.valid)}</Line>
        <Line name="JÁ EXISTEM">{counted(duplicates)}</Line>
        <Line name="REVISAR">
          <span className={summary.invalid ? 'loss' : undefined}>{counted(summary.invalid)}</span>
        </Line>
      </dl>
      <fieldset className="import-options" disabled={busy}>
        <ChoiceField
          label="Importar como"
          value={options.forceType}
          choices={[
            ['auto', 'Detectar pela planilha'],
            ['receivable', 'Contas a receber'],
            ['payable', 'Contas a pagar'],
          ]}
          onChange={forceType => change({ forceType })}
        />
        <ChoiceField
          label="Cadastrar / vincular pessoa como"
          value={options.partyType}
          choices={[
            ['auto', 'Automático: receber → cliente; pagar → fornecedor'],
            ['customer', 'Cliente'],
            ['supplier', 'Fornecedor'],
          ]}
          onChange={partyType => change({ partyType })}
        />
        <ChoiceField
          label="Se a conta já existir"
          value={options.conflictMode}
          choices={[
            ['skip', 'Ignorar, sem duplicar'],
            ['update_missing', 'Corrigir saldo importado sem baixa local'],
          ]}
          onChange={conflictMode => change({ conflictMode })}
        />
      </fieldset>
    </section>
  )
}
