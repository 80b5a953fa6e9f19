/*
 * Shows how much was sold with a fiscal note and which notes still need attention. The headline
 * and aside use the counts and values already totalled in the fiscal section of the overview, and
 * the table lists its rows by document type and status. Links to the fiscal module appear when
 * navigation says the route can be reached.
 */
import type { StudioFiscal } from '../../../../common/reports/studio'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import type { Column } from '../../../shell/kit/lists/Table'
import { noteKind, noteStatus } from '../executive/payload'
import type { CentrePart } from '../part'
import { Figures } from '../parts/Figures'
import { PartTable } from '../parts/PartTable'

/** What was issued, and what still has to be put right. */
export const fiscal: CentrePart = {
  question: 'Quanto saiu com nota',
  // One problem of either kind is enough for the bad wording: 2 rejected and 0 pending add up to
  // 2, which is truthy, and the text then names both counts. The good wording needs both to be 0.
  answer: ({ fiscal: { authorized, authorizedValue, rejected, pending } }) => ({
    amount: authorizedValue,
    change:
      rejected + pending
        ? { words: `${rejected} rejeitada(s), ${pending} pendente(s)`, good: false }
        : { words: 'Nada a corrigir', good: true },
    words: `${authorized} nota(s) autorizada(s)`,
  }),
  Work: ({ of }) => (
    <PartTable
      above="DOCUMENTOS FISCAIS"
      title="Quantidade e valor por situação"
      columns={columns}
      rows={of.fiscal.rows}
      empty="Nenhuma nota no período"
    />
  ),
  // Inside this function the name "of" stands for the fiscal section, not for the whole overview
  // as it does in Work.
  Aside: ({ of: { fiscal: of, summary }, go }) => {
    // With no reachable route this is undefined, so the three note lines lose their click handler
    // but still show their figures.
    const toFiscal = go.leads('/fiscal') ? () => go.route('/fiscal') : undefined
    return (
      <>
        <Head title="As notas do período" />
        <Figures
          lines={[
            ['Autorizadas', String(of.authorized), `${moneyText(of.authorizedValue)} em vendas`, toFiscal],
            ['Pendentes', String(of.pending), 'Aguardando emissão ou retorno', toFiscal],
            ['Rejeitadas', String(of.rejected), 'Precisam de correção', toFiscal],
            ['Impostos calculados', moneyText(summary.taxes), 'Nas vendas do período'],
          ]}
        />
      </>
    )
  },
  // The same route check as in the aside, so the button and the clickable lines come and go
  // together.
  next: go => (go.leads('/fiscal') ? { words: 'Abrir módulo fiscal', onClick: () => go.route('/fiscal') } : undefined),
}

/**
 * The raw type and status codes pass through noteKind and noteStatus, the wording shared with the
 * executive report.
 */
const columns: Column<StudioFiscal['rows'][number]>[] = [
  { key: 'type', label: 'Documento', cell: ({ document_type }) => noteKind(document_type) },
  { key: 'status', label: 'Status', cell: ({ status }) => noteStatus(status) },
  { key: 'count', label: 'Quantidade', number: true, cell: ({ count }) => count },
  { key: 'total', label: 'Valor das vendas', number: true, cell: ({ total }) => <b>{moneyText(total)}</b> },
]
