import type { BookletPreparation } from '../../../main/credit/booklet/types'
import type { BookletRefresh } from '../../../main/credit/tracking/types'

export type Told = { message: string; type: 'success' | 'warning' }

/** What became of a booklet's codes and slips. Pages that nobody can pay as they are make it no success. */
export function preparedMessage(booklet: BookletPreparation & { pdf: unknown; pdfError: string }): Told {
  const { bookletCode, total, readyCount, scheduledCount, fallbackCount, results, pdf, pdfError } = booklet
  const name = bookletCode || 'Carnê'
  const missing = total - readyCount - scheduledCount
  const failed = results.filter(({ ok, skipped }) => ok === false && !skipped)
  const sentences = [
    missing > 0
      ? `${name}: ${missing} de ${total} parcela(s) sem cobrança`
      : `${name} pronto: ${total} parcela(s)${pdf ? ' e PDF salvo' : ''}${
          fallbackCount > 0 ? `; ${fallbackCount} QR Code(s) usaram o PIX manual de contingência` : ''
        }`,
    // The same reason for several of them is read once.
    ...new Set(
      [...failed.map(({ warning = '' }) => warning), pdfError].map(text => text.replace(/\.$/, '')).filter(Boolean),
    ),
  ]
  return {
    message: `${sentences.join('. ')}.`,
    type: failed.length || pdfError || fallbackCount > 0 ? 'warning' : 'success',
  }
}

/** What the providers answered. A payment that was refused is told with whose it is. */
export function consultedMessage({ paid, skipped, errors }: BookletRefresh): Told {
  if (skipped)
    return { message: 'Nenhum provedor está conectado: os pagamentos não foram consultados.', type: 'warning' }
  const confirmed =
    paid > 0
      ? `${paid} parcela(s) confirmada(s) e baixada(s) na data do pagamento.`
      : errors.length
        ? ''
        : 'Consulta concluída. Nenhum novo pagamento confirmado.'
  const refused = errors.map(
    ({ customerName, installmentNumber, error }) => `${customerName}, parcela ${installmentNumber}: ${error}`,
  )
  return { message: [confirmed, ...refused].filter(Boolean).join(' '), type: errors.length ? 'warning' : 'success' }
}
