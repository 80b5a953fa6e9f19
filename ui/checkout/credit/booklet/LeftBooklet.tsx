import { Button } from '../../../shell/kit/buttons/Button'
import { leftBooklet, openBooklet, useBooklets } from './booklets'

/** How it went with a booklet that was left to serve the next customer. A press shows it with all that can be done. */
export function LeftBooklet() {
  const booklet = useBooklets(leftBooklet)
  if (!booklet) return null
  const { creditSaleId, chargeType, customerName, generationError } = booklet
  const [made, failed] = chargeType === 'boleto' ? ['BOLETO PRONTO', 'SEM BOLETO'] : ['CARNÊ PRONTO', 'CARNÊ SEM PIX']
  return (
    <Button
      look="ghost"
      className={`left-booklet ${generationError ? 'warning' : 'success'}`}
      title={generationError || undefined}
      onClick={() => openBooklet(creditSaleId)}
    >
      <span className="two">
        <small>{generationError ? failed : made}</small>
        <span>{customerName}</span>
      </span>
    </Button>
  )
}
