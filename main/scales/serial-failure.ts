import { messageOf } from '../frame/failure'

const taken = /GetCommState|Unknown error code 1\b|Access is denied|Permission denied|resource busy|cannot open/i
const missing = /File not found|cannot find|not found|ENOENT/i

/** Why a device on a cable does not answer, and what to do. The device is named as in "porta COM3 da impressora". */
export function serialPortFriendlyError(error: unknown, device = 'porta serial'): string {
  const text = messageOf(error).trim() || 'falha desconhecida'
  if (taken.test(text))
    return `A ${device} está ocupada, desconectada ou com o driver do Windows indisponível. Feche outro programa que esteja usando essa porta, reconecte o cabo USB e tente novamente. A venda permanece salva.`
  if (missing.test(text))
    return `A ${device} não foi encontrada. Reconecte o equipamento ou escolha novamente a porta nas Configurações. A venda permanece salva.`
  return `Falha na ${device}: ${text}. A venda permanece salva.`
}
