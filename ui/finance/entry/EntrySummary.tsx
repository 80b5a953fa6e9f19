import { useEffect } from 'react'
import { numberOf } from '../../../common/fields'
import type { ChosenSlip } from '../../../main/finance/slips/choose'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { notify } from '../../shell/kit/notices/notify'
import { useRecord } from '../../shell/kit/record/record'
import { formatIsoDate } from '../../shell/words/dates'
import { countOf, installmentsOf } from './entry'

/** What was read of a slip, and when how much of the bill falls due. */
export function EntrySummary({ slip }: { slip: ChosenSlip | undefined }) {
  const { record } = useRecord()
  const count = countOf(record)
  return (
    <section className="aside" aria-label="Parcelas">
      {slip && <ReadSlip of={slip} />}
      <Head
        above="CALENDÁRIO DAS PARCELAS"
        title={moneyText(record.amount)}
        below={`${count}x a cada ${numberOf(record.installment_interval_days)} dia(s)`}
      />
      <dl className="bill">
        {installmentsOf(record).map(({ number, dueDate, amount }) => (
          <Line key={number} name={`${number}/${count}`} hint={formatIsoDate(dueDate)}>
            {moneyText(amount)}
          </Line>
        ))}
      </dl>
    </section>
  )
}

function ReadSlip({ of: { fileName, line, warnings } }: { of: ChosenSlip }) {
  useEffect(() => {
    if (line) notify('Boleto lido. Confira valor, vencimento e fornecedor antes de salvar.')
    else notify('Arquivo anexado. Confira e complete os dados antes de salvar.', 'warning')
  }, [line])
  return (
    <>
      <Head
        above="FOTO / PDF ANEXADO COM SEGURANÇA"
        title={<span title={fileName}>{fileName}</span>}
        below={
          line
            ? 'Linha digitável reconhecida. Confira os campos destacados antes de salvar.'
            : 'O arquivo foi guardado. Complete os dados que não foram reconhecidos.'
        }
      />
      <p>
        <Tag type={line ? 'success' : 'warning'}>{line ? 'Leitura concluída' : 'Revisão manual'}</Tag>
      </p>
      <ul className="caution slip-warnings">
        {warnings.map(warning => (
          <li key={warning}>{warning}</li>
        ))}
      </ul>
    </>
  )
}
