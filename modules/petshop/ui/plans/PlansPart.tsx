import { Pencil, Plus, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { currency } from '../../../../common/money'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { numberText } from '../../../../ui/shell/kit/fields/number-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { useRequest } from '../../../../ui/shell/request'
import { petStatusLabel } from '../../common/status-labels'
import type { PlanListRow } from '../../main/plans/plans'
import { Listing } from '../frame/Listing'
import { NobodyChosen } from '../frame/Parts'
import type { Petshop } from '../frame/use-petshop'
import { useWholeList } from '../frame/use-whole-list'
import { Bill } from '../papers/PaperColumn'
import { PlanContractDialog } from './PlanContractDialog'
import { PlanDialog } from './PlanDialog'
import { perCycle } from './plan-form'

const statusOf = ({ active }: PlanListRow): string => petStatusLabel(active ? 'active' : 'inactive')
const about = ({ description }: PlanListRow): string => description || 'Plano de serviços Pet Shop'

const columns: Column<PlanListRow>[] = [
  {
    key: 'plan',
    label: 'Plano',
    like: 'Plano de serviços Pet Shop',
    cell: plan => (
      <span className="two">
        <span>{plan.name}</span>
        <small className="quiet">{about(plan)}</small>
      </span>
    ),
  },
  {
    key: 'gives',
    label: 'Dá direito a',
    cell: ({ credits_total, validity_days }) => (
      <span className="two">
        <span>{numberText(credits_total)} crédito(s)</span>
        <small className="quiet">{validity_days} dias</small>
      </span>
    ),
  },
  {
    key: 'status',
    label: 'Situação',
    cell: plan => (
      <span className="two">
        <span>{statusOf(plan)}</span>
        <small className="quiet">{plan.active_contracts} contrato(s)</small>
      </span>
    ),
  },
  {
    key: 'price',
    label: 'Preço',
    number: true,
    cell: ({ price, billing_cycle }) => (
      <span className="two">
        <b>{moneyText(price)}</b>
        <small className="quiet">{perCycle(billing_cycle)}</small>
      </span>
    ),
  },
]

/** What tutors can buy ahead. There are few: what was looked for elsewhere does not count here. */
export function PlansPart({ screen }: { screen: Petshop }) {
  const list = useWholeList(
    { ...screen, search: '' },
    useRequest('petshop:plans:list', { includeInactive: true }),
    () => [],
  )
  const [chosenId, choose] = useState(0)
  const plan = list.rows?.find(({ id }) => id === chosenId)
  /** What lies over the list. */
  const [open, setOpen] = useState<'new' | 'edit' | 'sell'>()
  const close = () => setOpen(undefined)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner, onClear: () => choose(0) })
  return (
    <>
      <Listing
        name="Planos"
        className="petshop-papers"
        list={list}
        tools={
          <Button icon={Plus} onClick={() => setOpen('new')}>
            Novo plano
          </Button>
        }
        columns={columns}
        chosen={chosenId}
        onChoose={choose}
        empty={<EmptyState title="Nenhum plano cadastrado" text="Use o botão acima para começar." />}
      />
      {plan ? (
        <>
          <section className="aside" aria-label={plan.name}>
            <Head above={statusOf(plan)} title={plan.name} below={about(plan)}>
              <span className="tools">
                <IconButton icon={Pencil} label="Editar" onClick={() => setOpen('edit')} />
                <IconButton icon={X} label="Fechar" onClick={() => choose(0)} />
              </span>
            </Head>
            <Bill
              lines={[
                ['Preço', currency(plan.price) + perCycle(plan.billing_cycle)],
                ['Créditos', `${numberText(plan.credits_total)} crédito(s)`],
                ['Validade', `${plan.validity_days} dias`],
                ['Contratado', `${plan.active_contracts} contrato(s)`],
                ...plan.services.map(service => {
                  const { name, credits } = typeof service === 'string' ? { name: service, credits: 1 } : service
                  return [name, `${numberText(credits)} crédito(s)`] as const
                }),
              ]}
            />
          </section>
          <NextStep
            ref={corner}
            shortcut="Ctrl+Enter"
            disabled={!plan.active}
            hint={plan.active ? 'O valor é cobrado na frente de caixa.' : 'Este plano está inativo.'}
            onClick={() => setOpen('sell')}
          >
            Contratar
          </NextStep>
        </>
      ) : (
        <NobodyChosen screen={screen} corner={corner} onNew={() => setOpen('new')}>
          Novo plano
        </NobodyChosen>
      )}
      {(open === 'new' || open === 'edit') && (
        <PlanDialog
          plan={open === 'edit' ? plan : undefined}
          onClose={close}
          onSaved={id => {
            close()
            choose(id)
          }}
        />
      )}
      {open === 'sell' && plan && <PlanContractDialog plan={plan} onClose={close} onSaved={close} />}
    </>
  )
}
