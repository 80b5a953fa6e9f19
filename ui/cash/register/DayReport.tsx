/*
 * Sends the report of one day to the printer. The hook keeps the request with its busy and error
 * states, so that the section here and the dialog shown after a closing can both use it and place
 * the button and notice themselves.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { formatIsoDate, todayLocal } from '../../shell/words/dates'

/** Prints what the whole day brought, on the printer of this till. */
export function useDayReport() {
  const send = useAction('cash:print-day')
  return {
    busy: send.busy,
    error: send.error,
    async print(date: string) {
      // An empty date ends here without a request. The notice needs a truthy answer as well, so it
      // appears only for a report that was sent.
      const sent = date && (await send({ date }))
      if (sent)
        notify(`Relatório de ${formatIsoDate(date)} enviado para ${sent.printerName || 'a impressora configurada'}.`)
    },
  }
}

export function DayReport() {
  // The function is passed, not called: React runs it for the first render only, and the date
  // chosen later stays.
  const [date, setDate] = useState(todayLocal)
  const report = useDayReport()
  return (
    <section>
      <Head
        above="EXCLUSIVO DO PROPRIETÁRIO / ADMINISTRADOR"
        title="Relatório diário do caixa"
        below="Vendas, formas de pagamento, fiado, turnos fechados e diferenças. Escolha qualquer data para reimprimir na impressora configurada neste PDV."
      >
        <search className="cash-day">
          <input
            className="input"
            type="date"
            aria-label="Data do relatório"
            value={date}
            onChange={event => setDate(event.target.value)}
          />
          <Button
            icon={Printer}
            busy={report.busy && 'Enviando...'}
            disabled={!date}
            onClick={() => report.print(date)}
          >
            Imprimir dia
          </Button>
        </search>
      </Head>
      <Notice of={report} />
    </section>
  )
}
