/*
 * Writes down or corrects an expense or a loss, and sends it by one of two routes. Plain fields
 * are read from the form data at submit; category, amount, repetition and goods are state, because
 * other parts of the dialog depend on them. Once goods are listed, the entry becomes a waste
 * whatever kind the dialog was opened for, and it goes to costs:save-stock-waste instead of
 * costs:save. The caller learns the final kind and date through onDone.
 */
import { type KeyboardEvent, useState } from 'react'
import { textOf } from '../../../../common/fields'
import type { CostEntry, CostKind, CostListRow, CostPaymentMethod } from '../../../../common/finance/cost'
import { currency } from '../../../../common/money'
import { CashForm496 } from '../../../cash/form/CashForm496'
import { refusalOf } from '../../../cash/form/MoneyField'
import { rendererApi } from '../../../shell/client'
import { comingUp } from '../../../shell/double-press'
import { Switch } from '../../../shell/kit/choices/Switch'
import { mayLeave } from '../../../shell/kit/dialogs/may-leave'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput, type TypedAmount } from '../../../shell/kit/fields/MoneyInput'
import { parseMoneyInput } from '../../../shell/kit/fields/money-text'
import { leadToNextField } from '../../../shell/kit/fields/next-field'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useRun } from '../../../shell/use-run'
import { kindLabel, nameOf } from '../words'
import { ExpenseFields, type Repeated } from './ExpenseFields'
import { type LostGoods, stockValue } from './goods'
import { type FoundProduct, WastedGoods } from './WastedGoods'

/** A dot parts the thousands and never the cents: "12.5" is 125. */
const parseReais: typeof parseMoneyInput = (text, ...rules) => parseMoneyInput(text.replaceAll('.', ''), ...rules)

/**
 * These are starting values for the category, and also the mark by which the dialog recognises
 * that the expense default is still in place.
 */
const usualCategory: Record<CostKind, string> = { expense: 'Operacional', waste: 'Perdas e avarias' }

/**
 * The kind here is the one that was stored, which can differ from the kind the dialog was opened
 * with; the page uses it to pick the tab.
 */
export type CostSaved = { kind: CostKind; date: string; message: string; isNew: boolean }

/** Something that the shop spent or lost: written down, or put right. */
export function CostEntryDialog({
  kind,
  entry,
  today,
  onClose,
  onDone,
}: {
  kind: CostKind
  /** The one that is put right; a new one without it. */
  entry: CostListRow | undefined
  /**
   * Preset for a new entry's date, and the fallback at saving when the date field was cleared.
   */
  today: string
  onClose(): void
  onDone(saved: CostSaved): void
}) {
  const { busy, run, failure } = useRun()
  // The second half of a double press on "Editar" saves nothing; a new entry has nothing yet that it could save.
  const [isNew] = useState(comingUp)
  const [category, setCategory] = useState(entry?.category ?? usualCategory[kind])
  // null means that nothing has been entered, so the field starts empty instead of showing a zero.
  const [amount, setAmount] = useState<TypedAmount>(entry?.amount ?? null)
  const [repeated, repeat] = useState<Repeated>({ recurrence: 'one_time', count: 1 })
  // A product that was looked up but not yet added. While it is set, both the button and onSubmit
  // refuse to save; the second check is needed because Ctrl+Enter submits the form without the
  // button.
  const [found, find] = useState<FoundProduct | null>(null)
  const [goods, setGoods] = useState<readonly LostGoods[]>([])
  // Listed goods turn an expense into a waste, which hides the expense fields; taking all of them
  // out again brings the fields back.
  const isWaste = kind === 'waste' || goods.length > 0
  // Above zero, this replaces the typed amount and makes the field read-only. Goods without a cost
  // give 0, and then the amount has to be typed.
  const value = stockValue(goods)
  const missing = isWaste ? 'Informe o valor perdido.' : 'Informe o valor da despesa.'

  // The values were gathered before busy disables the fieldset, and they must be, since disabled
  // controls are left out of form data.
  const save = (values: FormData) =>
    run(
      'save',
      async () => {
        const text = (name: string) => textOf(values.get(name))
        const words = text('words')
        const date = text('date') || today
        // The words of a waste serve as both title and reason, while an expense keeps the reason
        // it was stored with. The goods' value goes before the typed amount: with goods worth 30
        // and 50 typed earlier, 30 is sent. The two flags count as on when their names are present
        // in the form data.
        const fields = {
          title: words,
          reason: kind === 'waste' ? words : entry?.reason,
          category,
          amount: value || (amount ?? 0),
          entryDate: date,
          includeInProfit: values.has('profit'),
          includeInReport: values.has('report'),
          notes: text('notes'),
        }
        // Goods can only be listed for a new entry, hence the fixed isNew. The return is needed,
        // or the same loss would be stored a second time by the request below.
        if (goods.length) {
          await rendererApi.invoke('costs:save-stock-waste', { ...fields, stockItems: goods })
          const message = `Desperdício salvo. ${goods.length} produto(s) baixado(s) do estoque.`
          return onDone({ kind: 'waste', date, message, isNew: true })
        }
        // An id of null marks a new entry. Repetition comes from state rather than from the form,
        // and stays at one_time with a count of 1 unless ExpenseFields changes it.
        await rendererApi.invoke('costs:save', {
          ...fields,
          id: entry?.id ?? null,
          kind,
          paymentMethod: text('method') as CostPaymentMethod,
          fixedVariable: text('nature') as CostEntry['fixed_variable'],
          recurrence: repeated.recurrence,
          installmentCount: repeated.count,
        })
        const message = isWaste
          ? 'Desperdício lançado e descontado dos resultados.'
          : 'Despesa salva e incluída nos resultados.'
        // No goods are listed on this route, so the dialog's own kind is also the stored one.
        onDone({ kind, date, message, isNew: !entry })
      },
      'Não foi possível salvar o lançamento.',
    )

  return (
    <CashForm496
      title={`${entry ? 'Editar' : kind === 'waste' ? 'Novo' : 'Nova'} ${kindLabel(kind).toLowerCase()}`}
      extraWide
      busy={!!busy}
      onClose={async () => (await mayLeave(goods.length > 1, 'neste lançamento')) && onClose()}
      onSubmit={values => !found && (!entry || !isNew()) && save(values)}
      onKeyDownCapture={keysOf}
      submit={{
        busy: busy && 'Salvando...',
        // Whoever looked a product up and saved would think that it has left the stock.
        disabled: !!found,
        hint: found ? 'Adicione antes o produto escolhido' : hintOf(),
        shortcut: 'Ctrl+Enter',
        children: 'Salvar lançamento',
      }}
      entry={
        <>
          <Field label={kind === 'waste' ? 'Motivo do desperdício' : 'Descrição da despesa'}>
            <input
              className="input"
              name="words"
              required
              maxLength={240}
              autoComplete="off"
              defaultValue={entry && nameOf(entry)}
              placeholder={
                kind === 'waste'
                  ? 'Ex.: produto vencido, quebra, erro no preparo'
                  : 'Ex.: aluguel, energia, contador, combustível'
              }
            />
          </Field>
          {value > 0 ? (
            <Field label="Custo do desperdício" hint="Calculado automaticamente pelo custo atual dos produtos.">
              <MoneyInput ariaLabel="Custo do desperdício" large readOnly value={value} onValueChange={setAmount} />
            </Field>
          ) : (
            <Field
              label={goods.length ? 'Custo do desperdício' : 'Valor'}
              hint={goods.length > 0 && 'Os produtos estão sem custo; informe o valor manualmente.'}
            >
              <MoneyInput
                ariaLabel="Valor"
                large
                placeholder="0,00"
                parse={parseReais}
                refusal={refusalOf(amount || null, missing)}
                value={amount}
                onValueChange={setAmount}
              />
            </Field>
          )}
          <Field label="Data">
            <input className="input" type="date" name="date" defaultValue={entry?.entry_date ?? today} />
          </Field>
          <Notice of={{ error: failure.message }} />
        </>
      }
    >
      <fieldset className="cost-fields" disabled={!!busy}>
        <div className="fields">
          <Field label="Categoria">
            <input
              className="input"
              maxLength={120}
              autoComplete="off"
              value={category}
              onChange={event => setCategory(event.target.value)}
            />
          </Field>
          {!isWaste && <ExpenseFields entry={entry} repeated={repeated} onRepeat={repeat} />}
        </div>
        {!entry && (
          <WastedGoods
            product={found}
            onFind={find}
            listed={goods}
            onChange={next => {
              setGoods(next)
              // Only the untouched expense default is exchanged; a category that somebody typed
              // stays. Removing the goods later doesn't change it back.
              if (next.length && category === usualCategory.expense) setCategory(usualCategory.waste)
            }}
          />
        )}
        {!!entry?.stock_item_count && (
          <p className="two">
            {entry.stock_item_count} produto(s) vinculados a este desperdício
            <small className="quiet">{entry.stock_products || 'A baixa de estoque está protegida no histórico.'}</small>
          </p>
        )}
        <Field label="Observações">
          <textarea
            className="input"
            name="notes"
            rows={2}
            maxLength={1000}
            defaultValue={entry?.notes}
            placeholder="Detalhes, documento, fornecedor ou ação tomada..."
          />
        </Field>
        <div className="cost-flags">
          <Switch name="profit" defaultChecked={entry?.include_in_profit !== 0}>
            <span className="two">
              Descontar do lucro
              <small className="quiet">Entra no cálculo mensal, anual e financeiro.</small>
            </span>
          </Switch>
          <Switch name="report" defaultChecked={entry?.include_in_report !== 0}>
            <span className="two">
              Mostrar em relatórios
              <small className="quiet">Pode ser incluído ou ocultado na emissão.</small>
            </span>
          </Switch>
        </div>
      </fieldset>
    </CashForm496>
  )

  // Sums up what saving would store. Goods come first, with their value or, if that is 0, the
  // typed amount.
  function hintOf(): string {
    if (goods.length) return `${goods.length} produto(s) • ${currency(value || amount)}`
    const { recurrence, count } = repeated
    // The multiplication is shown only for a repeated expense with an amount. The amount is that
    // of one instalment: 3 times 50 reads as 3 × 50 = 150.
    if (isWaste || recurrence === 'one_time' || count < 2 || !amount) return currency(amount)
    return `${count} × ${currency(amount)} = ${currency(count * amount)}`
  }
}

/** Enter leads on from field to field, for most costs are written down days later; with Ctrl it saves from everywhere. */
function keysOf(event: KeyboardEvent<HTMLFormElement>): void {
  // Being bound to the capture phase, this acts before the fields do. A combobox is left out of
  // the plain Enter below, because there the key belongs to its own list.
  if (event.key === 'Enter' && event.ctrlKey) {
    event.preventDefault()
    // Holding the keys down repeats the event, and only the first one may save. requestSubmit
    // keeps the browser's check of required fields, so an entry without a description isn't sent.
    if (!event.repeat) event.currentTarget.requestSubmit()
  } else if ((event.target as Element).role !== 'combobox') leadToNextField(event)
}
