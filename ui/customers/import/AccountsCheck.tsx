import { CircleCheck, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { type CheckedSheet, CheckHead } from './CheckHead'
import { counted } from './counts'
import type { AccountsSheet } from './use-sheets'

export type CheckedAccounts = CheckedSheet &
  Pick<AccountsSheet, 'known' | 'contacts' | 'toReview'> &
  Partial<Pick<AccountsSheet, 'repeated'>>

type Props = {
  step: string
  sheet: CheckedAccounts
  /** Leaves a line out, where that can be done. */
  lineButton?(line: number): ReactNode
}

/** What a file of accounts will do: first the rows that must be put right in it. */
export function AccountsCheck({ step, sheet, lineButton }: Props) {
  const { valid, invalid, known, contacts, toReview, repeated = [] } = sheet
  const isKnown = valid > 0 && known === valid
  return (
    <>
      <CheckHead step={step} sheet={sheet} ready={isKnown ? 'Estas contas já estão aqui' : 'Pronto para importar'} />
      {invalid > 0 && (
        <ol className="decisions">
          {toReview.map(({ line, text, reason }) => (
            <li key={line}>
              <Icon of={TriangleAlert} />
              <p className="two">
                <b>
                  Linha {line}: {text}
                </b>
                <small>{reason}</small>
              </p>
              {lineButton?.(line)}
            </li>
          ))}
          <li>
            <p className="two">
              {invalid > toReview.length && <span>Mais {counted(invalid - toReview.length)} assim</span>}
              <small>
                {lineButton ? 'Deixe a linha de fora, ou corrija-a' : 'Corrija a linha'} na planilha
                {!lineButton && ', ou apague-a'}, salve e escolha o arquivo de novo.
              </small>
            </p>
          </li>
        </ol>
      )}
      {repeated.length > 0 && (
        <ol className="decisions">
          <li>
            <Icon of={TriangleAlert} />
            <p className="two">
              <b>{counted(repeated.length)} linha(s) dizem o mesmo que outra e entram uma vez só</b>
              <small>
                Se forem outras dívidas, dê a cada uma o seu número de documento na planilha:{' '}
                {repeated.map(({ line, text }) => `linha ${line}, ${text}`).join('; ')}
              </small>
            </p>
          </li>
        </ol>
      )}
      <div className="sections">
        {contacts > 0 && (
          <p className="sure">
            <Icon of={CircleCheck} />
            {counted(contacts)} cadastro(s) completos na planilha
          </p>
        )}
        {known > 0 && (
          <p className="sure">
            <Icon of={CircleCheck} />
            {counted(known)} já reconhecida(s)
          </p>
        )}
      </div>
    </>
  )
}
