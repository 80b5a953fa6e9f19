/*
 * Shows what importing a customer sheet would do, drawn from its preview: the head, the open
 * decisions, then foldable tables for changed debts, unreadable cells, updated customers and new
 * ones. The figures depend on sheets.restoring, so ticking the checkbox in Decisions changes
 * counts and rows here without asking the main process again. Lines can be left out from three of
 * the tables, and the answer to that replaces the preview figures this is drawn from.
 */
import { ChevronDown, CircleCheck } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Table } from '../../shell/kit/lists/Table'
import { CheckHead } from './CheckHead'
import { counted, updatedCount } from './counts'
import { Decisions } from './Decisions'
import { LineButton } from './LineButton'
import type { RegisterSheet, Sheets } from './use-sheets'

/** What a file of customers will do: first what somebody must decide or put right, then money, then who changes and who is new. */
export function SheetCheck({ step, sheet, sheets }: { step: string; sheet: RegisterSheet; sheets: Sheets }) {
  // These counts speak for the whole sheet, while the lists beside them may hold just the first
  // rows. That is why the fold titles use unreadCount, updated and created instead of the length
  // of a list.
  const { valid, created, newDebts, unreadCount } = sheet
  // Depends on the checkbox: with updated 25 and onlyRestored 5 this is 25 while restoring and 20
  // when not.
  const updated = updatedCount(sheet, sheets.restoring)
  // What remains of the valid lines. With valid 50, created 10 and updated 25 it is 15; once
  // restoring is off and updated falls to 20, the 5 deleted customers count here and it is 20.
  const same = valid - created - updated
  // A row without changes is here for its restoration alone, so it goes when nobody is to be
  // restored. The filter has to agree with updatedCount, or the title would count other customers
  // than the table shows.
  const changed = sheet.changed.filter(({ changes }) => sheets.restoring || changes.length > 0)
  // Asks for nothing but the line number, so the rows of the debts, the updated and the new
  // customers fit, different as they are. The table of unread cells has no such button, as those
  // cells change nothing.
  const outButton = ({ line }: { line: number }) => <LineButton sheets={sheets} sheet={sheet} line={line} />
  return (
    <>
      <CheckHead
        step={step}
        sheet={sheet}
        ready={created + updated + newDebts > 0 ? 'Pronto para importar' : 'Nada muda: os cadastros já estão assim'}
      />
      <Decisions sheet={sheet} sheets={sheets} />
      <div className="sections">
        <Fold
          title="Dívidas que mudam"
          note="De fora do PDV, como a última planilha as trouxe e como ficam"
          of={sheet.changedDebts}
        >
          <Table
            rows={sheet.changedDebts}
            rowKey={({ line }) => line}
            columns={[
              { key: 'name', label: 'Cliente', cell: ({ name }) => name },
              { key: 'from', label: 'Antes', number: true, cell: ({ from }) => from },
              { key: 'to', label: 'Depois', number: true, cell: ({ to }) => to },
              { key: 'out', label: '', number: true, cell: row => outButton(row) },
            ]}
          />
        </Fold>
        <Fold
          title={`${counted(unreadCount)} célula(s) sem data ou valor que se entenda`}
          note="Não mudam nada"
          of={sheet.unread}
        >
          <Table
            rows={sheet.unread}
            rowKey={({ line, label }) => `${line} ${label}`}
            columns={[
              { key: 'line', label: 'Linha', cell: ({ line }) => line },
              { key: 'label', label: 'Coluna', cell: ({ label }) => label },
              { key: 'text', label: 'Na planilha', cell: ({ text }) => text },
            ]}
          />
        </Fold>
        <Fold title={`${counted(updated)} atualizado(s)`} note="O que está na planilha e não no cadastro" of={changed}>
          <Table
            rows={changed}
            rowKey={({ line }) => line}
            columns={[
              { key: 'name', label: 'Cliente', cell: ({ name }) => name },
              {
                key: 'changes',
                label: 'O que muda',
                // A deleted customer may have changed fields as well, so the return is one more
                // item before them. A field that was empty has no old value to strike through and
                // shows the new one alone.
                cell: ({ isArchived, changes }) => (
                  <ul>
                    {isArchived && sheets.restoring && <li>Volta a aparecer em Clientes</li>}
                    {changes.map(({ label, from, to }) => (
                      <li key={label}>
                        <small>{label}</small> {from && <s>{from}</s>} {to}
                      </li>
                    ))}
                  </ul>
                ),
              },
              { key: 'out', label: '', number: true, cell: row => outButton(row) },
            ]}
          />
        </Fold>
        <Fold title={`${counted(created)} novo(s)`} note="Não estavam entre os clientes" of={sheet.newcomers}>
          <Table
            rows={sheet.newcomers}
            rowKey={({ line }) => line}
            columns={[
              { key: 'name', label: 'Cliente', cell: ({ name }) => name },
              { key: 'text', label: 'Contato', cell: ({ text }) => text || '—' },
              { key: 'out', label: '', number: true, cell: row => outButton(row) },
            ]}
          />
        </Fold>
        {same > 0 && (
          <p className="sure">
            <Icon of={CircleCheck} />
            {counted(same)} sem alteração
          </p>
        )}
      </div>
    </>
  )
}

/** A list that is there when it has anybody; of a long one only its beginning travels here. */
function Fold({
  title,
  note,
  of: rows,
  children,
}: {
  title: string
  note: string
  /**
   * Just the length is read here, so rows of any shape will do; the table itself comes as
   * children.
   */
  of: readonly unknown[]
  children: ReactNode
}) {
  // An empty list takes its heading along. With 40 rows the note stands as it was given; from 100
  // rows on it also says how many are shown, as in “os primeiros 100”.
  if (!rows.length) return null
  return (
    <details open>
      <summary>
        <b>{title}</b>
        <small>{rows.length < 100 ? note : `${note} • os primeiros ${rows.length}`}</small>
        <Icon of={ChevronDown} />
      </summary>
      {children}
    </details>
  )
}
