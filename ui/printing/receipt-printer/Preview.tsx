/*
 * Shows the receipt's HTML on paper of the chosen size, with a heading for its state and a button
 * to refresh it. It fetches nothing: HTML, state and progress come from the caller, and a press on
 * the button goes back through `onRefresh`.
 */
import { RefreshCw } from 'lucide-react'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { Loading } from '../../shell/kit/lists/Loading'
import { ReceiptPaper } from '../paper/ReceiptPaper'
import { isSheet } from './rules'
import type { PreviewState } from './use-preview'

/**
 * A state without an entry here gets the standing title, which reminds the user to save.
 */
const titles: Partial<Record<PreviewState, string>> = {
  saving: 'ATUALIZANDO PRÉVIA...',
  error: 'NÃO FOI POSSÍVEL ATUALIZAR A PRÉVIA',
}
/**
 * Paper not listed here is taken for a roll and named by its width, so '58' reads '58 mm'.
 */
const sheets: Record<string, string> = { a4: 'A4', letter: 'Carta' }

type Props = {
  /**
   * While this is empty the loading sign takes the place of the paper. Once there is HTML it stays
   * in view, even when the state says saving or error.
   */
  html: string
  state: PreviewState
  paper: string
  /**
   * In millimetres; the paper adds it as padding around the receipt.
   */
  marginMm: number
  /**
   * True for the refresh alone, whereas `disabled` also covers other work on the page.
   */
  busy: boolean
  disabled: boolean
  onRefresh(): void
}

/** The receipt beside its settings, as it will lie on the counter. */
export function Preview({ html, state, paper, marginMm, busy, disabled, onRefresh }: Props) {
  return (
    <aside className="aside receipt-preview">
      <Head
        above={titles[state] ?? 'PRÉVIA DO CUPOM • SALVE AS ALTERAÇÕES'}
        title={
          <>
            {isSheet(paper) ? 'Como ficará na página' : 'Como ficará na bobina'}{' '}
            <Tag>{sheets[paper] ?? `${paper} mm`}</Tag>
          </>
        }
      >
        <IconButton
          icon={RefreshCw}
          label={busy ? 'Atualizando...' : 'Atualizar prévia'}
          busy={busy}
          disabled={disabled}
          onClick={onRefresh}
        />
      </Head>
      {html ? <ReceiptPaper html={html} paper={paper} marginMm={marginMm} /> : <Loading title="Carregando prévia…" />}
      <p className="remark">
        A prévia respeita a largura segura da bobina e mantém produtos, pagamentos e totais separados. Sem vendas,
        mostra um exemplo.
      </p>
    </aside>
  )
}
