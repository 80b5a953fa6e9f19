/*
 * Draws the points of a customer sheet that need a person before the import: columns that weren't
 * recognised, lines left out, lines without a name, customers owing on several lines, and deleted
 * customers who may come back. It holds no state of its own. The buttons go through
 * sheets.leaveOut, whose answer is merged into the sheet, so the list is drawn again from fresh
 * figures. The checkbox sets sheets.restoring, which the counts read and the commit sends along.
 */
import { Minus, TriangleAlert } from 'lucide-react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Check } from '../../shell/kit/choices/Check'
import { counted } from './counts'
import { LineButton } from './LineButton'
import type { RegisterSheet, Sheets } from './use-sheets'

/** What a file needs somebody for: rows that are nobody, debts that may be several, customers who were deleted. */
export function Decisions({ sheet, sheets }: { sheet: RegisterSheet; sheets: Sheets }) {
  // nameless can hold fewer lines than invalid counts. With invalid 12 and 10 lines listed, the
  // rest appears as “Mais 2 assim”; with equal numbers just the advice on what to do remains.
  const { invalid, nameless, archived, owingTwice, unreadColumns, leftOut } = sheet
  // Keeps an empty list element off the page. nameless isn't tested here: invalid stands for it,
  // so a line listed as nameless has to be counted in invalid too.
  if (!invalid && !archived && !owingTwice.length && !unreadColumns.length && !leftOut.length) return null
  return (
    <ol className="decisions">
      {unreadColumns.length > 0 && (
        <li>
          <Icon of={TriangleAlert} />
          <p className="two">
            <b>Coluna(s) não reconhecida(s): {unreadColumns.map(title => `“${title}”`).join(', ')}</b>
            <small>
              Não entra(m) na importação. Se ali está o que o cliente deve, dê à coluna o título “Fiado”, salve e
              escolha o arquivo de novo.
            </small>
          </p>
        </li>
      )}
      {leftOut.map(({ line, name, text }) => (
        <li key={line}>
          <Icon of={Minus} />
          <p className="two">
            <b>{[`Linha ${line} fica de fora`, name, text].filter(Boolean).join(' • ')}</b>
            <small>Não vira cliente nem dívida</small>
          </p>
          {name && <LineButton sheets={sheets} sheet={sheet} line={line} isOut />}
        </li>
      ))}
      {nameless.map(({ line, text }) => (
        <li key={line}>
          <Icon of={TriangleAlert} />
          <p className="two">
            <b>Linha {line} sem nome</b>
            <small>{text || 'Só com dados que não dizem de quem são'}</small>
          </p>
          <LineButton sheets={sheets} sheet={sheet} line={line} />
        </li>
      ))}
      {invalid > 0 && (
        <li>
          <p className="two">
            {invalid > nameless.length && <span>Mais {counted(invalid - nameless.length)} assim</span>}
            <small>Deixe a linha de fora, ou complete o nome na planilha, salve e escolha o arquivo de novo.</small>
          </p>
        </li>
      )}
      {owingTwice.length > 0 && (
        <li>
          <Icon of={TriangleAlert} />
          <p className="two">
            <b>{counted(owingTwice.length)} cliente(s) com dívida em mais de uma linha</b>
            <small>
              Vale a última linha de cada um. Se forem dívidas diferentes, some-as na planilha: {owingTwice.join(', ')}
            </small>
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
  )
}
