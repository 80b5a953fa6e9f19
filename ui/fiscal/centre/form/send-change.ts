import type { PayloadOf, ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'

type Change = 'fiscal:config:save' | 'fiscal:csc:save' | 'fiscal:csc:remove'

/** After silence the connection speaks of its own next try. Nobody but the person here repeats a change of the set-up. */
export const withoutPromise = (said: string): string =>
  said.replace(
    / O PDV [^.]*automaticamente\.$/,
    ' A alteração não foi confirmada. Confira a internet e salve novamente; o que você digitou continua aqui.',
  )

export async function sendChange<Channel extends Change>(
  channel: Channel,
  payload: PayloadOf<Channel>,
): Promise<ResultOf<Channel>> {
  try {
    return await rendererApi.invoke(channel, payload)
  } catch (failure) {
    throw new Error(withoutPromise(errorMessage(failure, '')))
  }
}
