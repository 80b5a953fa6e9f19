import { randomUUID } from 'node:crypto'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { isWithin } from '../../../common/dates'

const livesMs = 1_800_000
const mostRecords = 20

/** Who works on what: the open company's database and the person at the till. */
export type ImportOwner = { db: unknown; operatorId: number | null }

type Progress = (processed: number, total: number) => void

type Tools<Kind, Content, Preview, Options, Result> = {
  context(): ImportOwner
  /** Whether the person may import files of this kind; fails otherwise. */
  authorize(kind: Kind): void
  /** The chosen file's path; undefined for none. */
  choose(kind: Kind): Promise<string | undefined>
  inspect(kind: Kind, filePath: string): Promise<{ content: Content; preview: Preview }>
  /** Whoever waits for anything asks `assertOwner` again before writing. */
  commit(
    file: { kind: Kind; filePath: string; content: Content; assertOwner(): void },
    options: Options,
    tell: Progress,
  ): Promise<Result>
}

type ImportRecord<Kind, Content, Result> = {
  owner: ImportOwner
  kind: Kind
  filePath: string
  createdAt: number
  content: Content
  running: boolean
  result?: Result
}

/**
 * Files that were chosen and looked at, until they are imported: what was checked goes in, whatever becomes of the file.
 * Each belongs to the company and the person for whom it was opened.
 */
export function createCustomerImportSession<
  Kind,
  Content extends { rows: readonly unknown[] },
  Preview extends object,
  Options,
  Result,
>(tools: Tools<Kind, Content, Preview, Options, Result>) {
  const records = new Map<string, ImportRecord<Kind, Content, Result>>()

  const assertOwner = (owner: ImportOwner, then: string) => {
    const { db, operatorId } = tools.context()
    if (db !== owner.db || operatorId !== owner.operatorId) throw new Error(`A empresa ou o operador mudou. ${then}`)
  }
  const isExpired = ({ createdAt }: { createdAt: number }) => !isWithin(createdAt, livesMs)

  const recordOf = (token: string) => {
    const record = records.get(token)
    if (!record || isExpired(record)) throw new Error('A prévia expirou. Selecione a planilha novamente.')
    assertOwner(record.owner, 'Abra a importação novamente.')
    tools.authorize(record.kind)
    return record
  }

  return {
    async choose(kind: Kind) {
      tools.authorize(kind)
      const owner = tools.context()
      const filePath = await tools.choose(kind)
      if (!filePath) return { canceled: true as const }
      const createdAt = Date.now()
      const again = 'Abra a importação novamente.'
      assertOwner(owner, again)
      const { content, preview } = await tools.inspect(kind, filePath)
      assertOwner(owner, again)
      for (const [token, record] of records) if (isExpired(record)) records.delete(token)
      if (records.size >= mostRecords)
        throw new Error('Feche a importação e tente novamente após concluir os arquivos selecionados.')
      const token = randomUUID()
      records.set(token, { owner, kind, filePath, createdAt, content, running: false })
      return { token, kind, ...preview }
    },

    /** Changes what will be imported, and says anew what that does. */
    async change(token: string, inspect: (content: Content) => Promise<{ content: Content; preview: Preview }>) {
      const record = recordOf(token)
      if (record.result) throw new Error('Esta planilha já foi importada.')
      if (record.running) throw new Error('Esta planilha já está sendo importada. Aguarde.')
      record.running = true
      try {
        const { content, preview } = await inspect(record.content)
        assertOwner(record.owner, 'Abra a importação novamente.')
        record.content = content
        return { token, kind: record.kind, ...preview }
      } finally {
        record.running = false
      }
    },

    async commit(token: string, options: Options, tell: Progress): Promise<Result> {
      const record = recordOf(token)
      if (record.result) return record.result
      if (record.running) throw new Error('Esta planilha já está sendo importada. Aguarde.')
      record.running = true
      try {
        tell(0, record.content.rows.length)
        // The page hears of it before the work begins, which nothing interrupts.
        await nextTurn()
        const checked = { ...record, assertOwner: () => assertOwner(record.owner, 'Reabra a importação.') }
        checked.assertOwner()
        record.result = await tools.commit(checked, options, tell)
        return record.result
      } finally {
        record.running = false
      }
    },

    forget: () => records.clear(),
  }
}
