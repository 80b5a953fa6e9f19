import { type RecoveryResult, repairedLabel } from '../../database/files/recovery'
import { formatBusinessDateTime } from '../../frame/clock'

const moment = (at: string) => formatBusinessDateTime(at, { timeStyle: 'short' })

/** What a shop must know after its database was damaged: above all, which sales are not in it any more. */
export function recoveryDetail({ sourceLabel, sourceModifiedAt, missingSales }: RecoveryResult): string {
  const used =
    sourceLabel === repairedLabel
      ? 'Os dados foram recuperados do próprio banco.'
      : `Foi usada uma cópia íntegra (${sourceLabel}), de ${moment(sourceModifiedAt)}.`
  return [used, missingSales && missing(missingSales), kept].filter(Boolean).join(' ')
}

const kept =
  'O banco que apresentou erro foi preservado em uma pasta de segurança e a sincronização Cloud continuará normalmente.'

function missing({ from, to, count }: NonNullable<RecoveryResult['missingSales']>): string {
  const period = from ? `entre ${moment(from)} e ${moment(to)}` : `até ${moment(to)}`
  const sales = count === null ? 'as vendas feitas' : count === 1 ? '1 venda feita' : `até ${count} vendas feitas`
  const unknown = count === null ? ' Não foi possível saber quantas são.' : ''
  return `FALTAM ${sales} ${period}.${unknown} Confira os comprovantes desse período.`
}
