/*
 * Lists the internal consumption entries tied to one employee, with items, authoriser, status and
 * cost. The page number is the only state held here: changing it changes the request, and the
 * answer's rows and total feed the list, the heading and the pager.
 */
import { useState } from 'react'
import { currency } from '../../../../common/money'
import { itemName, itemQuantity } from '../../../finance/consumption/words'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { Pagination } from '../../../shell/kit/lists/Pagination'
import { useRequest } from '../../../shell/request'
import { moment } from './moment'

/**
 * Shared by the request and the page count, which have to agree: 23 entries make Math.ceil(23 /
 * 10) = 3 pages.
 */
const pageSize = 10

/** What the shop gave this person to eat or use. The record is complete without it, so a failure shows nothing. */
export function Consumptions({ employeeId }: { employeeId: number }) {
  const [page, setPage] = useState(1)
  const { data } = useRequest('consumptions:list', { page, pageSize, subjectType: 'employee', subjectId: employeeId })
  // Without data, or with an answer that has no `rows` key, the section draws an empty list and a
  // total of 0, so the code below never has to test for a missing answer.
  const { rows, total } = data && 'rows' in data ? data : { rows: [], total: 0 }

  return (
    <section>
      <Head above="CONSUMO INTERNO" title="Produtos consumidos por este funcionário" below={`${total} lançamento(s)`} />
      {rows.length ? (
        <div className="bill">
          {rows.map(entry => (
            <div key={entry.id} className={entry.status === 'cancelled' ? 'quiet' : undefined}>
              <p className="two">
                {entry.reference}
                <small>
                  {moment(entry.consumption_at)} • autorizado por {entry.created_by_name}
                </small>
                <small>{entry.items.map(item => `${itemQuantity(item)} ${itemName(item)}`).join(', ')}</small>
              </p>
              <Tag>{entry.status === 'cancelled' ? 'Cancelado' : 'Baixado'}</Tag>
              <b>{currency(entry.total_cost)}</b>
            </div>
          ))}
        </div>
      ) : (
        <p className="quiet">Nenhum consumo vinculado a este funcionário.</p>
      )}
      <Pagination page={page} pages={Math.ceil(total / pageSize)} total={total} pageSize={pageSize} onPage={setPage} />
    </section>
  )
}
