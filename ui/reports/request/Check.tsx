import { useEffect, useRef } from 'react'
import { visibleReportCatalog } from '../../../common/reports/catalogue'
import { filtersOf, isCurrent, takesCosts } from '../../../common/reports/types'
import { people } from '../../cash/form/people-lookup'
import { goodsWithCostLookup } from '../../catalog/goods-lookup'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { ClockInput } from '../../shell/kit/fields/ClockInput'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { RecordLookupField } from '../../shell/kit/fields/RecordLookupField'
import { Notice } from '../../shell/kit/notices/Notice'
import { GeneralFields } from '../centre/general/GeneralFields'
import { requestCatalog } from '../frame/open-report'
import { PeriodFields } from '../frame/PeriodFields'
import { CostFields, ScopeFields } from '../frame/ScopeFields'
import type { ReportRequestPlan } from './plan'
import { changePlan, changeType } from './prepare'
import { needsRecord, takesHours } from './validate'

/** What would be opened, as it was understood: what, when and who. Everything can be changed here. */
export function Check({ plan }: { plan: ReportRequestPlan }) {
  const { type, hourFrom, hourTo } = plan
  const description = visibleReportCatalog(false).find(entry => entry.type === type)?.description
  const ofToday = isCurrent(type) || (type === 'inventory_balance' && !plan.text)
  return (
    <section className="aside reports-check" aria-label="Confira antes de consultar">
      <Field label="Relatório" hint={description}>
        <select
          className="input"
          aria-label="Tipo de relatório"
          value={type}
          onChange={event => changeType(event.target.value)}
        >
          <option value="">Escolha o relatório</option>
          {requestCatalog().map(entry => (
            <option key={entry.type} value={entry.type}>
              {entry.title}
            </option>
          ))}
        </select>
      </Field>
      {/* Before anything was asked, the day may still be on its way. */}
      {(type || plan.text) &&
        plan.errors.map(error => (
          <Notice key={error} type="error">
            {error}
          </Notice>
        ))}
      {plan.warnings.map(warning => (
        <Notice key={warning} type="warning">
          {warning}
        </Notice>
      ))}
      {needsRecord(type) && <RecordField key={plan.text + type} plan={plan} />}
      {!ofToday && <PeriodFields type={type} />}
      {(takesHours(type) || hourFrom || hourTo) && (
        <div className="pairs">
          <Field label="Hora inicial">
            <ClockInput required={false} value={hourFrom} onChange={hourFrom => changePlan({ hourFrom })} />
          </Field>
          <Field label="Hora final">
            <ClockInput required={false} value={hourTo} onChange={hourTo => changePlan({ hourTo })} />
          </Field>
        </div>
      )}
      {type === 'smart_employees' && (
        <>
          <ChoiceField
            label="Situação"
            value={plan.active}
            choices={[
              ['all', 'Todos'],
              ['active', 'Ativos'],
              ['inactive', 'Inativos'],
            ]}
            onChange={active => changePlan({ active })}
          />
          <p className="caption quiet">Situação atual do cadastro. PINs e senhas nunca entram no relatório.</p>
        </>
      )}
      {type === 'smart_dormant' && (
        <Field
          label="Sem venda há pelo menos quantos dias?"
          hint="Consulta até a data final; inclui produtos com saldo positivo e nunca vendidos na base local."
        >
          <NumberInput value={plan.days} min={1} max={3650} decimals={0} onValueChange={days => changePlan({ days })} />
        </Field>
      )}
      {type === 'inventory_balance' && (
        <p className="caption quiet">Posição atual do estoque. As datas não reconstruem o saldo de um dia passado.</p>
      )}
      {type === 'general_complete' && <GeneralFields />}
      {(!type || filtersOf(type) !== 'none') && <ScopeFields />}
      {(!type || takesCosts(type)) && <CostFields />}
    </section>
  )
}

/** The record that a report is about. What was written of it is looked up at once. */
function RecordField({ plan: { type, entityId, entitySearch } }: { plan: ReportRequestPlan }) {
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => place.current?.querySelector('input')?.focus(), [])
  const product = type === 'smart_product'
  return (
    <div ref={place} className="field">
      {product ? 'Qual produto?' : 'Qual fornecedor?'}
      <RecordLookupField
        of={product ? goodsWithCostLookup : people.supplier}
        label="Buscar cadastro para relatório"
        search={entitySearch}
        value={entityId ? { id: entityId, name: entitySearch } : null}
        onChange={record => changePlan({ entityId: Number(record?.id ?? 0), entitySearch: record?.name ?? '' })}
      />
    </div>
  )
}
