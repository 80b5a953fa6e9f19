import { ChevronDown, CircleCheck, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Check } from '../../shell/kit/choices/Check'
import { Head } from '../../shell/kit/figures/Head'
import { Table } from '../../shell/kit/lists/Table'
import { counted, updatedCount } from './counts'
import type { ChosenSheet, Sheets } from './use-sheets'

/** What a file will do: first what somebody must decide or put right, then who changes, then who is new. */
export function SheetCheck({ step, sheet, sheets }: { step: string; sheet: ChosenSheet; sheets: Sheets }) {
  const { state, total, valid, invalid, archived, created, debt, unreadCount } = sheet
  const updated = updatedCount(sheet, sheets.restoring)
  const same = valid - created - updated
  return (
    <>
      <Head
        level={1}
        above={step}
        title={
          invalid > 0
            ? `${counted(invalid)} linha(s) para revisar`
            : created + updated > 0 || debt > 0
              ? 'Pronto para importar'
              : 'Nada muda: os cadastros já estão assim'
        }
        below={`${counted(valid)} registros reconhecidos`}
      >
        {state === 'running' && (
          <span className="decided" role="status">
            <small>
              Importando {counted(sheet.processed)} de {counted(total)}
            </small>
            <progress aria-label="Progresso da importação" value={sheet.processed} max={Math.max(1, total)} />
          </span>
        )}
      </Head>
      {(invalid > 0 || archived > 0) && (
        <ol className="decisions">
          {sheet.nameless.map(({ line, text }) => (
            <li key={line}>
              <Icon of={TriangleAlert} />
              <p className="two">
                <b>Linha {line} sem nome</b>
                <small>{text || 'Só com dados que não dizem de quem são'}</small>
              </p>
            </li>
          ))}
          {invalid > 0 && (
            <li>
              <p className="two">
                {invalid > sheet.nameless.length && <span>Mais {counted(invalid - sheet.nameless.length)} assim</span>}
                <small>Complete o nome na planilha, ou apague a linha, salve e escolha o arquivo de novo.</small>
              </p>
            </li>
          )}
          {archived > 0 && (
            <li>
              <Check checked={sheets.restoring} disabled={sheets.running} onChange={sheets.restore}>
                <span className="two">
                  <b>Restaurar {counted(archived)} cliente(s) excluído(s) encontrados na planilha</b>
                  <small>
                    Voltam a aparecer em Clientes. Contas e vendas excluídas não são restauradas por esta opção.
                  </small>
                </span>
              </Check>
            </li>
          )}
        </ol>
      )}
      <div className="sections">
        <Fold
          title={`${counted(updated)} atualizado(s)`}
          note="O que está na planilha e não no cadastro"
          of={sheet.changed}
          open
        >
          <Table
            rows={sheet.changed}
            rowKey={({ line }) => line}
            columns={[
              { key: 'name', label: 'Cliente', cell: ({ name }) => name },
              {
                key: 'changes',
                label: 'O que muda',
                cell: ({ changes }) => (
                  <ul>
                    {changes.map(({ label, from, to }) => (
                      <li key={label}>
                        <small>{label}</small> {from && <s>{from}</s>} {to}
                      </li>
                    ))}
                  </ul>
                ),
              },
            ]}
          />
        </Fold>
        <Fold
          title={`${counted(created)} novo(s)`}
          note="Ninguém com este código, documento ou nome"
          of={sheet.newcomers}
          open={!sheet.changed.length}
        >
          <Table
            rows={sheet.newcomers}
            rowKey={({ line }) => line}
            columns={[
              { key: 'name', label: 'Cliente', cell: ({ name }) => name },
              { key: 'text', label: 'Contato', cell: ({ text }) => text || '—' },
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
  open,
  children,
}: {
  title: string
  note: string
  of: readonly unknown[]
  open?: boolean
  children: ReactNode
}) {
  if (!rows.length) return null
  return (
    <details open={open}>
      <summary>
        <b>{title}</b>
        <small>{rows.length < 100 ? note : `${note} • os primeiros ${rows.length}`}</small>
        <Icon of={ChevronDown} />
      </summary>
      {children}
    </details>
  )
}
