/*
 * Turns the diagnostics of a search into the one message shown to the user, and tells which
 * failures make further tries at a port pointless. The message follows the try that came furthest:
 * a recognized frame, then any bytes, then a port that opened. One promising port thus outweighs
 * many silent ones.
 */
import type { ProbeDiagnostic } from './probe'

/** Why a search found no scale, and what helps. */
export function detectionFailure(diagnostics: readonly ProbeDiagnostic[], outOfTime = false): string {
  // A port was tried with many settings but is named once: three tries at COM3 and one at COM5
  // give "COM3, COM5".
  const at = (some: readonly ProbeDiagnostic[]) => [...new Set(some.map(({ path }) => path))].join(', ')
  const recognized = diagnostics.filter(({ bytes, recognized }) => bytes > 0 && recognized > 0)
  if (recognized.length)
    return `A balança respondeu em ${at(recognized)}, mas faltou confirmar a segunda leitura. Mantenha um peso estável no prato e tente novamente. No modo de envio por demanda, envie o peso duas vezes ou configure transmissão contínua conforme o manual.`
  const heard = diagnostics.filter(({ bytes }) => bytes > 0)
  if (heard.length)
    return `Há dados em ${at(heard)}, mas o formato não foi reconhecido. Confira modelo, velocidade e paridade nos ajustes manuais. Na Toledo 8217, use um protocolo compatível P05A/P05B, P06 ou P07.`
  // `every` is true for an empty list, so the length is checked first; without tries there is no
  // port to name.
  if (diagnostics.length && diagnostics.every(({ opened }) => !opened))
    return `Não foi possível abrir ${at(diagnostics)}. Confira o driver USB e feche outro programa que esteja usando a balança. Depois reconecte o cabo e tente novamente.`
  const where = diagnostics.length ? ` em ${at(diagnostics)}` : ''
  // Reached when at least one port opened and stayed silent, or when nothing was tried.
  return `${outOfTime ? 'Tempo de busca atingido. ' : ''}Nenhuma resposta da balança${where}. Confira o cabo de dados e o driver USB. Coloque um peso acima do mínimo; selecione a porta correta e use a busca direcionada para testar outras velocidades e paridades.`
}

/** Nobody may open it, or it is not there: other line settings change nothing about that. */
export const isBlocked = ({ opened, error = '' }: ProbeDiagnostic): boolean =>
  !opened &&
  /access denied|permission denied|resource busy|in use|cannot (find|open|lock)|not found|não encontrado|acesso negado|ocupad/i.test(
    error,
  )
