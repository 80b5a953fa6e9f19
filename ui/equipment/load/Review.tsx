import '../../../assets/styles/review.css'
import { CircleCheck, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { currency } from '../../../common/money'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Check } from '../../shell/kit/choices/Check'
import type { Preview } from './use-load'

const pageSize = 100
const mostTold = 50

/** What would go to the scale. What keeps it from going stands above all else. */
export function Review({
  of: preview,
  confirmed,
  disabled,
  onConfirm,
}: {
  of: Preview
  confirmed: boolean
  disabled: boolean
  onConfirm(on: boolean): void
}) {
  const { count, issues, warnings } = preview
  return (
    <>
      <p role="status">
        <b>
          {count} produto(s) • {issues.length} pendência(s)
        </b>
      </p>
      {issues.length + warnings.length > 0 && (
        <ul className="decisions">
          {issues.slice(0, mostTold).map(({ id, name, code, message }) => (
            <li key={id ?? message} role="alert">
              <Icon of={TriangleAlert} />
              <p className="two">
                {name ? `${name}: ${message}` : message}
                {code && <small>PLU {code}</small>}
              </p>
            </li>
          ))}
          {warnings.slice(0, mostTold).map(({ id, name, message }) => (
            <li key={id}>
              <Icon of={CircleCheck} />
              <p>
                {name}: {message}
              </p>
            </li>
          ))}
        </ul>
      )}
      <Products key={preview.reviewHash} of={preview.products} />
      <Check long disabled={disabled} checked={confirmed} onChange={onConfirm}>
        Conferi produtos, preços e a validade desta carga. Este é um cadastro básico: informações nutricionais,
        alergênicos, lote e tara precisam ser revisados no Connect antes de usar as etiquetas.
      </Check>
    </>
  )
}

function Products({ of: products }: { of: Preview['products'] }) {
  const [page, setPage] = useState(0)
  const pages = Math.ceil(products.length / pageSize)
  return (
    <>
      <ul className="bill">
        {products.slice(page * pageSize, (page + 1) * pageSize).map(({ id, code, name, unit, price }) => (
          <li key={id}>
            <span className="two">
              {code} · {name}
            </span>
            {currency(price)}/{unit}
          </li>
        ))}
      </ul>
      {pages > 1 && (
        <div className="more">
          <Button disabled={page === 0} onClick={() => setPage(page - 1)}>
            Anterior
          </Button>
          Página {page + 1} de {pages} · 100 produtos por página
          <Button disabled={page + 1 >= pages} onClick={() => setPage(page + 1)}>
            Próxima
          </Button>
        </div>
      )}
    </>
  )
}
