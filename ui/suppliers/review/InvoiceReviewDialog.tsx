import '../../../assets/styles/review.css'
import '../../../assets/styles/catalog.css'
import '../../shell/kit/record/record.css'
import './review.css'
import { type KeyboardEvent, useMemo, useRef, useState } from 'react'
import { businessModuleOf } from '../../../common/company/business-module'
import { textOf } from '../../../common/fields'
import type { InvoiceReviewPayload } from '../../../common/purchasing/review'
import { escapeFromFigure } from '../../sales/actions/goods/GoodsDialog'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Loading } from '../../shell/kit/lists/Loading'
import { Notice } from '../../shell/kit/notices/Notice'
import { warn } from '../../shell/kit/notices/warn'
import { useShell } from '../../shell/layout/shell'
import { useRequest } from '../../shell/request'
import { typingPlaces } from '../../shell/tables/focus'
import { Foot } from './Foot'
import { InvoiceColumn } from './invoice/InvoiceColumn'
import { categoriesId, type LineTools } from './lines/LineDetails'
import { leftOut } from './model/review'
import { ReviewedLines } from './ReviewedLines'
import { ReviewHead } from './ReviewHead'
import { decisionsOf } from './sections'
import { useReview } from './use-review'

/** A supplier's invoice before it enters: what needs a decision first, what is sure below it, the sums beside it. */
export function InvoiceReviewDialog({
  preview,
  onClose,
  onDone,
}: {
  preview: InvoiceReviewPayload
  onClose(): void
  /** The invoice is in; the sentence tells what became of it. */
  onDone(message: string): void
}) {
  const { account } = useShell('account')
  const withFashion = ['fashion', ''].includes(businessModuleOf(account))
  const reviewing = useReview(preview, withFashion, onDone)
  const { review, start, busy, set, changeLine, changeAll, chooseGoods } = reviewing
  const { updateStock } = review
  const tools: LineTools = useMemo(
    () => ({ updateStock, withFashion, changeLine, changeAll, chooseGoods }),
    [updateStock, withFashion, changeLine, changeAll, chooseGoods],
  )
  const categories = useRequest('db:list', { table: 'categories', limit: 10_000 })
  const work = useRef<HTMLDivElement>(null)
  const decisions = decisionsOf(review)

  // A confirmation is meant for just the lines that were left out then.
  const selection = review.lines.map(({ enabled }) => Number(enabled)).join('')
  const [confirmed, confirm] = useState('')

  function enter() {
    if (decisions.open.length) return toNextQuestion(work.current)
    if (leftOut(review) && confirmed !== selection)
      return warn('Confira e confirme os itens que ficarão fora da importação.')
    reviewing.enter()
  }

  async function close() {
    if (busy) return
    if (reviewing.isTouched && !(await confirmAction('Fechar a nota sem lançar? O que foi decidido aqui se perde.')))
      return
    onClose()
  }

  return (
    <Modal
      title="Conferir XML antes de importar"
      extraWide
      className="desk invoice-review"
      initialFocus=".work"
      onClose={close}
      onKeyDown={event => {
        escapeFromFigure(event)
        if (event.key === 'Enter' && event.ctrlKey) {
          event.preventDefault()
          if (!event.repeat) enter()
        } else pressChoice(event)
      }}
      footer={
        <Foot
          reviewing={reviewing}
          isCorrection={preview.duplicate !== null}
          decisions={decisions}
          confirmed={confirmed === selection}
          onConfirm={on => confirm(on ? selection : '')}
          onEnter={enter}
          onClose={close}
        />
      }
    >
      <div ref={work} className="work" tabIndex={-1} inert={busy}>
        {start ? (
          <>
            <ReviewHead reviewing={reviewing} decisions={decisions} />
            {preview.duplicate && (
              <Notice type="warning">
                <b>Esta nota já existe — você está no modo Atualizar entrada.</b> Ao confirmar, o sistema estorna
                somente a entrada anterior, recria os vínculos e as contas abertas e aplica a diferença sem duplicar
                estoque. Contas já pagas ficam protegidas.
              </Notice>
            )}
            <ReviewedLines
              lines={review.lines}
              start={start}
              next={decisions.open[0]?.item.sourceIndex}
              tools={tools}
            />
          </>
        ) : (
          <Loading title="Conferindo os produtos da nota…" />
        )}
      </div>
      <InvoiceColumn preview={preview} review={review} today={start?.today ?? ''} set={set} />
      <datalist id={categoriesId}>
        {categories.data?.map(({ id, name }) => (
          <option key={String(id)} value={textOf(name)} />
        ))}
      </datalist>
    </Modal>
  )
}

function toNextQuestion(work: HTMLElement | null): void {
  const question = work?.querySelector('[data-question]')
  question?.scrollIntoView({ block: 'center' })
  question?.querySelector<HTMLElement>('.choices > button, button')?.focus({ preventScroll: true })
}

/** A figure presses the choice of the next question that carries it. */
function pressChoice(event: KeyboardEvent): void {
  const { target, key } = event
  if (!/^[1-9]$/.test(key) || event.altKey || event.ctrlKey || (target as Element).matches(typingPlaces)) return
  const choices = event.currentTarget.querySelectorAll<HTMLElement>('[aria-current] > .choices > button')
  choices[Number(key) - 1]?.click()
}
