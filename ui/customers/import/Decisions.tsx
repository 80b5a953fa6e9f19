import { TriangleAlert } from 'lucide-react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Check } from '../../shell/kit/choices/Check'
import { counted } from './counts'
import type { RegisterSheet, Sheets } from './use-sheets'

/** What a file needs somebody for: rows that are nobody, debts that may be several, customers who were deleted. */
export function Decisions({ sheet, sheets }: { sheet: RegisterSheet; sheets: Sheets }) {
  const { invalid, nameless, archived, owingTwice } = sheet
  if (!invalid && !archived && !owingTwice.length) return null
  return (
    <ol className="decisions">
      {nameless.map(({ line, text }) => (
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
            {invalid > nameless.length && <span>Mais {counted(invalid - nameless.length)} assim</span>}
            <small>Complete o nome na planilha, ou apague a linha, salve e escolha o arquivo de novo.</small>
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
