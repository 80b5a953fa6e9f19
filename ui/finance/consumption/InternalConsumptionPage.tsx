import '../../../assets/styles/office.css'
import './consumption.css'
import { useRef, useState } from 'react'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { notify } from '../../shell/kit/notices/notify'
import { useRequest } from '../../shell/request'
import { formatQuantity3 } from '../../shell/words/formats'
import { useSearchFocus } from '../../shell/words/use-search-focus'
import { CancelConsumptionDialog } from './chosen/CancelConsumptionDialog'
import { ChosenConsumption } from './chosen/ChosenConsumption'
import { ConsumptionOverview } from './chosen/ConsumptionOverview'
import { ConsumptionTable } from './list/ConsumptionTable'
import { ConsumptionTools } from './list/ConsumptionTools'
import { useConsumptions } from './list/use-consumptions'
import { RegisterDialog } from './register/RegisterDialog'
import { nobody } from './SubjectFields'

/** What the shop uses up itself. It opens with today, by the shop's clock. */
export function InternalConsumptionPage() {
  const { data, error, reload } = useRequest('settings:business-clock')
  if (data) return <Consumptions today={data.date} />
  return error ? <RequestFailed error={error} onRetry={reload} /> : null
}

function Consumptions({ today }: { today: string }) {
  const list = useConsumptions(today)
  const [open, show] = useState<'register' | 'cancel'>()
  const [subject, setSubject] = useState(nobody)
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const { data, chosen } = list
  const sums = data?.summary
  const page = data?.page ?? 1
  const pages = data?.pages ?? 1
  useListKeys({
    search,
    next: corner,
    turn: { page, pages, go: page => list.turn({ page }) },
    onClear: () => list.choose(0),
    onDelete: () => chosen?.status === 'active' && show('cancel'),
  })
  useSearchFocus([data, chosen], search)

  const onClose = () => show(undefined)
  const done = (message: string) => {
    onClose()
    list.reload()
    notify(message)
  }
  return (
    <main className="split office with-sum">
      <div className="work listing consumption-list">
        <ConsumptionTools list={list} field={search} />
        {!data && list.error ? (
          <RequestFailed error={list.error} onRetry={list.reload} />
        ) : (
          <ConsumptionTable list={list} />
        )}
        <footer className="foot">
          <dl>
            <Sum name="Lançamentos ativos">{sums?.count}</Sum>
            <Sum name="Itens consumidos">{sums && formatQuantity3(sums.quantity)}</Sum>
            <Sum name="Pessoas no período">{sums?.people}</Sum>
            <Sum name="Custo do consumo">{sums && moneyText(sums.cost)}</Sum>
          </dl>
          <Pagination
            page={page}
            pages={pages}
            total={data?.total ?? 0}
            pageSize={list.pageSize}
            loading={!data}
            onPage={page => list.turn({ page })}
          />
        </footer>
      </div>
      {chosen ? (
        <ChosenConsumption of={chosen} onCancel={() => show('cancel')} onClose={() => list.choose(0)} />
      ) : (
        <ConsumptionOverview list={list} />
      )}
      <NextStep ref={corner} shortcut="Ctrl+Enter" hint="com baixa de estoque e PIN" onClick={() => show('register')}>
        Registrar consumo
      </NextStep>
      {open === 'register' && (
        <RegisterDialog
          subject={subject}
          onSubject={setSubject}
          onClose={onClose}
          onDone={stored => {
            // A typed name was for this time alone.
            setSubject(known => ({ ...known, name: '' }))
            list.show(stored)
            done('Consumo lançado e estoque atualizado.')
          }}
        />
      )}
      {open === 'cancel' && chosen && (
        <CancelConsumptionDialog
          of={chosen}
          onClose={onClose}
          onDone={() => done('Consumo cancelado e estoque devolvido.')}
        />
      )}
    </main>
  )
}

const Sum = ({ name, children }: { name: string; children: React.ReactNode }) => (
  <div>
    <dt>{name}</dt>
    <dd>{children ?? '—'}</dd>
  </div>
)
