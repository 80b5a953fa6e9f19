import { type ReactNode, useRef } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { filtersOf, isCurrent } from '../../../common/reports/types'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { Notice } from '../../shell/kit/notices/Notice'
import { useShell } from '../../shell/layout/shell'
import { periodWordsOf } from '../frame/period'
import { reachOf, scopeWords } from '../frame/scope-words'
import { setReports, useReports } from '../store'
import { Check } from './Check'
import { Library } from './Library'
import { longestSentence } from './parse'
import type { ReportRequestPlan } from './plan'
import { chooseReport, openPlan, planOf, prepareRequest, whatIsMissing } from './prepare'

const examples = [
  'Relatório geral da semana passada',
  'Mais vendidos neste mês',
  'Clientes que mais compraram neste mês',
  'Produtos sem vender há 60 dias',
  'Funcionários ativos',
  'Vendas de ontem das 14h às 18h',
]

/** What a shop for car parts asks for every day. */
const partsShortcuts = [
  ['autoparts_vehicle_sales', 'Vendas por veículo'],
  ['autoparts_stock', 'Estoque de peças'],
  ['autoparts_unlinked', 'Sem vínculo'],
] as const

const hours = ({ hourFrom, hourTo }: ReportRequestPlan) => hourFrom && `das ${hourFrom} às ${hourTo}`

/** Where one asks: in words, or by the list of all reports. What was understood stands beside it. */
export function AskPage({ tabs }: { tabs: ReactNode }) {
  const { vertical } = useShell('vertical')
  const sentence = useReports(state => state.sentence)
  const error = useReports(state => state.planError)
  const busy = useReports(state => state.running || !!state.exporting)
  const plan = planOf(
    useReports(useShallow(({ plan, today, preset, dateFrom, dateTo }) => ({ plan, today, preset, dateFrom, dateTo }))),
  )
  const [when, whom] = useReports(
    useShallow(state => [periodWordsOf(plan.type, state), scopeWords(state, reachOf(plan.type, state))]),
  )
  const field = useRef<HTMLInputElement>(null)
  const next = useRef<HTMLButtonElement>(null)
  const missing = whatIsMissing(plan)
  useListKeys({ search: field, next })

  return (
    <>
      <div className="work reports-ask">
        {tabs}
        <Head
          level={1}
          above="SEU PEDIDO, SEU RELATÓRIO"
          title="O que você quer saber?"
          below="Escreva o assunto e o período. Confira a interpretação e abra o resultado."
        />
        <form
          aria-label="Pedir relatório por escrito"
          onSubmit={event => {
            event.preventDefault()
            if (busy || !sentence.trim()) return
            // Read and checked: the same key opens it.
            if (sentence.trim() === plan.text && !missing) openPlan()
            else prepareRequest(sentence)
          }}
        >
          <label className="input large">
            <input
              ref={field}
              // biome-ignore lint/a11y/noAutofocus: the next key belongs here.
              autoFocus
              aria-label="Escreva seu relatório"
              placeholder="Ex.: produtos menos vendidos de 01/10/2026 até 08/10/2026"
              maxLength={longestSentence}
              value={sentence}
              onChange={event => setReports({ sentence: event.target.value })}
              onKeyDown={event => event.key === 'Enter' && event.repeat && event.preventDefault()}
            />
            {sentence.trim() && (
              <Button type="submit" look="ghost" shortcut="Enter">
                Preparar
              </Button>
            )}
          </label>
        </form>
        <div className="examples">
          {vertical.autoparts &&
            partsShortcuts.map(([type, label]) => (
              <Button key={type} look="ghost" onClick={() => chooseReport(type)}>
                {label}
              </Button>
            ))}
          {examples.map(example => (
            <Button key={example} look="ghost" onClick={() => prepareRequest(example)}>
              {example}
            </Button>
          ))}
        </div>
        <Notice type="error">{error}</Notice>
        <Library chosen={plan.type} />
      </div>
      <Check plan={plan} />
      <NextStep
        ref={next}
        shortcut="Ctrl+Enter"
        disabled={busy || !!missing}
        hint={
          missing ||
          [!isCurrent(plan.type) && when, hours(plan), filtersOf(plan.type) !== 'none' && whom]
            .filter(Boolean)
            .join(', ')
        }
        onClick={openPlan}
      >
        {plan.type === 'general_complete' ? 'Gerar relatório completo' : 'Visualizar relatório'}
      </NextStep>
    </>
  )
}
