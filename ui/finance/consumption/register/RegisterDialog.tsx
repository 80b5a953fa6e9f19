/*
 * Gathers used goods, the person who took them and an administrative PIN, and books them in one
 * consumptions:create request. Lines live here: GoodsFinder adds to them, UsedRoll changes or
 * removes them, and submit checks them with obstacleOf before anything is sent. The subject
 * belongs to the caller and so outlasts this dialog. The PIN field shows a local obstacle first
 * and the request's error otherwise.
 */
import '../../../../assets/styles/corrections.css'
import '../consumption.css'
import { type KeyboardEvent, useState } from 'react'
import { textOf } from '../../../../common/fields'
import type { Consumption } from '../../../../common/finance/consumption'
import { currency } from '../../../../common/money'
import { CashForm496 } from '../../../cash/form/CashForm496'
import { digitsIn } from '../../../cash/form/PinField'
import { escapeFromFigure } from '../../../sales/actions/goods/GoodsDialog'
import { confirmAction } from '../../../shell/kit/dialogs/confirm-action'
import { useAction } from '../../../shell/request'
import { ConsumptionPin } from '../ConsumptionPin'
import { type Subject, SubjectFields, subjectRequest } from '../SubjectFields'
import { WhenAndWhy } from '../WhenAndWhy'
import { GoodsFinder } from './GoodsFinder'
import { costOf, obstacleOf, type UsedLine, withOneMore } from './goods'
import { UsedRoll } from './UsedRoll'

/** Goods that somebody of the shop, or a guest of it, took without buying them. */
export function RegisterDialog({
  subject,
  onSubject,
  onClose,
  onDone,
}: {
  /** Whoever registers one thing after the other does so for the same person. */
  subject: Subject
  onSubject(subject: Subject): void
  onClose(): void
  onDone(stored: Consumption): void
}) {
  const [lines, setLines] = useState<UsedLine[]>([])
  // Holds the result of the last check at submit. It must be emptied whenever the lines change, or
  // it would go on covering create.error with a complaint about an older list.
  const [obstacle, setObstacle] = useState('')
  const create = useAction('consumptions:create', onDone)

  // The obstacle is set even when it is empty, so a passed check clears the previous refusal. In
  // the items, variantId 0 becomes null, because 0 only means "no size" on this side of the
  // request.
  function submit(values: FormData) {
    const wrong = obstacleOf(lines)
    setObstacle(wrong)
    if (wrong) return
    create({
      ...subjectRequest(subject),
      notes: textOf(values.get('notes')),
      consumptionAt: textOf(values.get('consumptionAt')),
      adminPin: digitsIn(values, 'adminPin'),
      items: lines.map(({ productId, variantId, quantity }) => ({ productId, variantId: variantId || null, quantity })),
    })
  }

  // A single line is quickly picked again, so it goes without a question; from two lines on,
  // closing has to be confirmed.
  async function close() {
    if (lines.length > 1 && !(await confirmAction(`Descartar os ${lines.length} produtos deste consumo?`))) return
    onClose()
  }

  return (
    <CashForm496
      title="Registrar consumo"
      extraWide
      className="goods-dialog consumption-form"
      busy={create.busy}
      onClose={close}
      onSubmit={submit}
      onKeyDownCapture={keysOf}
      onKeyDown={escapeFromFigure}
      submit={{
        children: 'Registrar e baixar estoque',
        shortcut: 'Ctrl+Enter',
        busy: create.busy && 'Registrando...',
        hint: `${lines.length} produto(s) • custo ${currency(costOf(lines))}`,
      }}
      entry={
        <>
          <UsedRoll
            lines={lines}
            onChange={lines => {
              setLines(lines)
              setObstacle('')
            }}
          />
          <ConsumptionPin
            label="PIN administrativo"
            placeholder="Confirme com seu PIN"
            refusal={obstacle || create.error}
          />
        </>
      }
    >
      <div className="consumed-by">
        <SubjectFields
          value={subject}
          onChange={onSubject}
          next=".goods-search input"
          words={{ employees: 'Funcionário', employee: 'Funcionário', other: 'Nome' }}
        />
        <WhenAndWhy placeholder="Ex.: consumo no intervalo, demonstração ou cortesia..." />
      </div>
      <GoodsFinder
        onPick={found => {
          // The updater form builds on the latest list, so two picks before a render both count:
          // the same good twice gives one line with quantity 2, if its step is 1 and the stock
          // allows it.
          setLines(now => withOneMore(now, found))
          setObstacle('')
        }}
      />
    </CashForm496>
  )
}

/** Enter after a quantity leads back to the search, and sends the form from the PIN; with Ctrl from everywhere. */
function keysOf(event: KeyboardEvent<HTMLFormElement>): void {
  // This runs in the capture phase, before the handlers of the fields themselves, so what it lets
  // through must be left untouched.
  const field = event.target
  if (event.key !== 'Enter') return
  const isField = field instanceof HTMLInputElement
  const sends = event.ctrlKey || (isField && field.name === 'adminPin')
  // Without Ctrl, Enter keeps its own meaning on buttons and in text areas, which aren't input
  // elements, and in a combobox, which handles the key itself.
  if (!sends && (!isField || field.role === 'combobox')) return
  // Otherwise the browser would submit the form on Enter in an input, and a quantity would book
  // the whole list.
  event.preventDefault()
  // A held key repeats its event, so only the first one submits. requestSubmit also runs the
  // form's validation and its submit handler, which a plain submit() would skip.
  if (!sends) event.currentTarget.querySelector<HTMLElement>('.goods-search input')?.focus()
  else if (!event.repeat) event.currentTarget.requestSubmit()
}
