/*
 * Explains one queue entry in up to two parts: what is known about the failure, and when the next
 * attempt is due. The advice is shown openly, while the raw error goes into a separate technical
 * text with a button that copies it as a report.
 */
import '../documents.css'
import { Copy } from 'lucide-react'
import { Button } from '../../../shell/kit/buttons/Button'
import { onShopClock } from '../../../shell/words/shop-clock'
import { copyFiscalText, fiscalErrorReport } from '../../sale/error-report'
import { TechnicalText } from '../TechnicalText'
import {
  adviceOf,
  codeOf,
  documentOf,
  errorOf,
  isIssued,
  nextAttemptOf,
  type QueueEntry,
  waitsForPerson,
} from './entry'

/** Why a note is missing and what to do about it; what the tax office said is folded away. */
export function EntryReason({ of: entry, now, paused }: { of: QueueEntry; now: number; paused: boolean }) {
  const error = errorOf(entry)
  // Judged against the time handed in, so the line can change as the caller's clock moves on.
  const next = nextAttemptOf(entry, now)
  const code = codeOf(entry)
  // Without an error, an entry not yet issued gets a request to wait and an issued one gets no
  // text. The next attempt is shown apart from these cases, worded by whether a person has to
  // start it.
  return (
    <div className="fiscal-why">
      {error ? (
        <>
          <p className="guidance">{adviceOf(entry, paused)}</p>
          <TechnicalText
            summary="Ver erro técnico completo"
            hint={`${code && `cStat ${code} • `}Abra o erro técnico antes de tentar novamente.`}
            text={error}
          >
            <Button
              look="ghost"
              icon={Copy}
              onClick={() =>
                copyFiscalText(
                  fiscalErrorReport(documentOf(entry), error),
                  'Erro fiscal copiado com os dados da venda.',
                )
              }
            >
              Copiar erro
            </Button>
          </TechnicalText>
        </>
      ) : (
        !isIssued(entry) && (
          <p className="quiet">
            A nota ainda não retornou erro técnico. Aguarde a tentativa automática ou tente uma vez manualmente.
          </p>
        )
      )}
      {next && (
        <small className="quiet">
          {waitsForPerson(entry) ? 'Nova tentativa liberada a partir de' : 'Nova tentativa automática'}:{' '}
          {onShopClock(next).toLocaleString('pt-BR')}
        </small>
      )}
    </div>
  )
}
