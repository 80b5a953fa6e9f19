/*
 * Says in four points what a quote offers and leads to the quotes screen by a single link.
 */
import { Check } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { Link } from 'react-router'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Head } from '../../../../ui/shell/kit/figures/Head'

const points = ['Produtos e serviços', 'Validade e negociação', 'Veículo no PDF', 'Conversão em venda']

/** Quotes are written on their own screen; one from here begins with its vehicle. */
export function QuotesTab() {
  const next = useRef<HTMLAnchorElement>(null)
  // Runs once, after the first drawing, when the ref is filled: the link takes the focus, so Enter
  // follows it at once. `preventScroll` keeps the browser from scrolling to the footer.
  useEffect(() => next.current?.focus({ preventScroll: true }), [])
  return (
    <main className="split">
      <div className="work">
        <Head title="Proposta completa ligada ao carro, à moto ou ao caminhão" />
        <ul className="parts-points">
          {points.map(point => (
            <li key={point}>
              <Icon of={Check} />
              {point}
            </li>
          ))}
        </ul>
      </div>
      <footer>
        <Link ref={next} className="next primary" to="/orcamentos?autopecas=1">
          <span>Abrir orçamentos Autopeças</span>
        </Link>
      </footer>
    </main>
  )
}
