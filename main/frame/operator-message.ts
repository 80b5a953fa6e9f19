import { noteDamage } from '../database/files/damage'
import { Failure, failureCode, messageOf } from './failure'
import { appendRuntimeLog } from './runtime-log'

/** What went wrong underneath, as somebody at the counter can act on it. */
const sentences: [code: RegExp, sentence: string][] = [
  [/^(SQLITE_FULL|ENOSPC|EDQUOT)/, 'O disco deste computador está cheio. Libere espaço e tente de novo.'],
  [/^SQLITE_(BUSY|LOCKED)/, 'Os dados estão em uso neste momento. Aguarde alguns segundos e tente de novo.'],
  [
    /^(SQLITE_(READONLY|PERM|CANTOPEN)|EACCES|EPERM|EROFS)/,
    'Este computador não deixou gravar o arquivo. Confira as permissões da pasta.',
  ],
  [/^EBUSY/, 'O arquivo está aberto em outro programa. Feche-o e tente de novo.'],
  [/^ENOENT/, 'O arquivo não foi encontrado. Confira se ele ainda está no lugar.'],
  [
    /^SQLITE_(CORRUPT|NOTADB|IOERR)/,
    'O arquivo de dados desta empresa não pôde ser lido. Reinicie o programa para que ele o repare.',
  ],
]
const unexpected = 'Não foi possível concluir esta operação. Confira os dados e tente de novo.'

/** Refusals are written for the operator; what the language, the database or the system says is not. */
function isForOperator(error: unknown): boolean {
  if (error instanceof Failure) return true
  if (!(error instanceof Error)) return typeof error === 'string'
  const code = failureCode(error)
  // The database's own guards speak to the operator, too.
  if (code === 'SQLITE_CONSTRAINT_TRIGGER') return true
  return !/^(SQLITE_|E[A-Z]+$|ERR_)/.test(code) && Object.getPrototypeOf(error) === Error.prototype
}

/** The failure as the page gets it. What nobody at the till could use goes into the runtime log. */
export function forOperator(channel: string, error: unknown): unknown {
  if (isForOperator(error)) return error
  const code = failureCode(error)
  appendRuntimeLog(`${channel}: ${(error instanceof Error && error.stack) || messageOf(error)}`)
  noteDamage(error)
  const sentence = sentences.find(([known]) => known.test(code))?.[1] ?? unexpected
  return new Error(sentence, { cause: error })
}
