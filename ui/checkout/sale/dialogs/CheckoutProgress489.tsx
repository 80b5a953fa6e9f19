import { LoaderCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Icon } from '../../../shell/kit/buttons/Icon'

/** From here on somebody wonders whether to press again. */
const longWait = 8

/** Says that the sale is being stored, and for how long already. */
export function CheckoutProgress489({ busy }: { busy: boolean }) {
  return busy ? <Progress /> : null
}

function Progress() {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    const timer = setInterval(() => setSeconds(count => count + 1), 1000)
    return () => clearInterval(timer)
  }, [])
  const long = seconds >= longWait
  return (
    <div className="progress-line" role="status" aria-live="polite" aria-busy="true">
      <Icon of={LoaderCircle} />
      <p className="two">
        <strong>{long ? 'Aguardando confirmação…' : 'Confirmando a venda…'}</strong>
        <small>
          {long ? 'Mantenha esta janela aberta. Não cobre novamente.' : 'Conferindo o pagamento e a gravação.'}
        </small>
      </p>
      <small aria-hidden="true">{seconds} s</small>
    </div>
  )
}
