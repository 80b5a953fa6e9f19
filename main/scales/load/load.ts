/*
 * Previews, configures and writes the scale's import file for the open company. The content comes
 * from batchOf, which reads the products piece by piece and feeds them to catalog, pausing in
 * between. The hash of that content ties the steps together: preview hands it out, turning on the
 * automatic update or exporting by hand demands it back, and the last one written is stored so
 * that an automatic run can tell that nothing changed. Work that waits keeps the company it began
 * with and stops once another is open. writing holds the export under way.
 */
import { existsSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { textOf } from '../../../common/fields'
import { sharedRun } from '../../../common/shared-run'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { failureCode, messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { inTurns, withCheck } from '../../frame/turns'
import { replaceWhole } from '../../frame/whole-file'
import { catalog, type LoadBatch, type LoadIssue, type LoadProduct, type LoadTerms, type LoadWarning } from './catalog'
import {
  assertStillOpen,
  changeConfiguration,
  configurationOf,
  isStillOpen,
  type LoadCompany,
  type LoadConfiguration,
  openCompany,
} from './configuration'

/*
 * The products of a label scale in the network. The program speaks to no such scale: it writes a file that the maker's own
 * program imports, and never knows whether the scale has it.
 */

export type LoadStatus = LoadConfiguration & { company: string; liveWeightSupported: false }

export function status(): LoadStatus {
  const company = openCompany()
  return { ...configurationOf(company), company: company.name, liveWeightSupported: false }
}

export type LoadPreview = LoadConfiguration & {
  count: number
  issues: LoadIssue[]
  warnings: LoadWarning[]
  products: { id: number; code: string; name: string; unit: string; price: number }[]
  reviewHash: string
}

/** What the file would hold. Nothing is stored; whoever confirms it sends its hash. */
export async function preview(options: LoadTerms = {}): Promise<LoadPreview> {
  const company = openCompany()
  // The options count for this answer only. run builds its batch from the stored terms, so a hash
  // previewed with other terms does not pass there until configure has stored them.
  const configuration = withTerms(configurationOf(company), options)
  const { rows, count, issues, warnings, hash } = await batchOf(company, configuration)
  return {
    ...configuration,
    count,
    issues,
    warnings,
    products: rows.map(({ line, ...row }) => row),
    reviewHash: hash,
  }
}

type Wanted = LoadTerms & { automatic?: boolean; reviewHash?: string; chooseFolder?: boolean }

export async function configure(options: Wanted = {}): Promise<LoadStatus | (LoadConfiguration & { cancelled: true })> {
  const company = openCompany()
  const { department, validityDays } = withTerms(configurationOf(company), options)
  const automatic = Boolean(options.automatic)
  // Built even when automatic is off: bad terms throw here, before they are stored or a folder is
  // asked for. Refused products matter only to the automatic update.
  const batch = await batchOf(company, { department, validityDays })
  if (automatic && (batch.issues.length || !batch.count || options.reviewHash !== batch.hash))
    throw new Error('Confira a prévia atual antes de ativar a atualização automática.')

  if (options.chooseFolder) {
    const root = await state.desktop.chooseFolder({ title: 'Pasta de integração com Urano Connect' })
    assertStillOpen(company)
    if (!root) return { ...configurationOf(company), cancelled: true }
    // A new folder starts over: the empty lastHash keeps the next export from passing as
    // unchanged, and automatic stays off, even if it was asked for, until a later call turns it
    // on.
    changeConfiguration(company, {
      department,
      validityDays,
      automatic: false,
      root,
      folder: folderIn(root, company),
      lastHash: '',
      lastExport: null,
      lastCount: 0,
      lastError: '',
    })
    return status()
  }
  if (automatic && !configurationOf(company).folder) throw new Error('Escolha uma pasta de integração primeiro.')
  changeConfiguration(company, { department, validityDays, automatic })
  return status()
}

export type LoadExport = LoadConfiguration & { file: string; count: number; deliveredToScale: false }
type Unchanged = LoadConfiguration & { unchanged: true }
type Reviewed = { reviewHash: string } | { automatic: true }

const writing = sharedRun<LoadExport | Unchanged>()

export const isLoadRunning = (): boolean => writing.current() !== null

/** An export for the company that was left ends by itself, and is in nobody's way any more. */
export const forgetLoadRun = writing.forget

/** Writes the file: what somebody has just reviewed, or by itself whatever differs from the last one. */
export async function run(wanted: Reviewed): Promise<LoadExport | Unchanged> {
  // No await stands between this check and the join, so a second call cannot slip in between them.
  if (writing.current()) throw new Error('Uma carga já está sendo preparada.')
  const company = openCompany()
  return writing.join(async () => {
    try {
      return await write(company, wanted)
    } catch (thrown) {
      const error = forOperator('scale:catalog-export', thrown)
      if (isStillOpen(company)) changeConfiguration(company, { lastError: messageOf(error) })
      throw error
    }
  })
}

async function write(company: LoadCompany, wanted: Reviewed) {
  const configuration = configurationOf(company)
  const { folder, root } = configuration
  if (!folder) throw new Error('Escolha a pasta de integração.')
  const { issues, count, hash, content } = await batchOf(company, configuration)
  if (issues[0]) throw new Error(`${issues[0].message} A carga inteira foi preservada sem alterações.`)
  if (!count) throw new Error('Nenhum produto ativo com PLU. Cadastre o código da balança nos produtos.')
  // Compared with a batch built just now, so a change since the preview is caught: 14.9 reviewed
  // and 15.9 stored give different hashes.
  if ('reviewHash' in wanted && wanted.reviewHash !== hash)
    throw new Error('Os dados mudaram. Confira a prévia novamente.')
  // For the automatic run this is a success: an earlier error is cleared, and neither the file nor
  // lastExport is touched. A reviewed export goes on and writes again even with the same hash.
  if ('automatic' in wanted && hash === configuration.lastHash)
    return { ...changeConfiguration(company, { lastError: '' }), unchanged: true as const }
  // A configuration that came back with somebody's backup must not write into another company's folder.
  if (resolve(folder) !== resolve(folderIn(root, company)))
    throw new Error('Selecione novamente a pasta desta empresa.')

  const file = join(folder, 'ITENSMGV.TXT')
  try {
    await mkdir(folder, { recursive: true })
    await replaceWhole(file, async unfinished => {
      // plainText left only characters from blank to tilde, so each is one byte and the record
      // width holds in the file.
      await writeFile(unfinished, content, { encoding: 'ascii', flush: true })
      // The company may have changed while the content was being written; a throw here fails the
      // callback before it can report the file as finished.
      assertStillOpen(company)
    })
  } catch (error) {
    // Only failures with a code are told as trouble with the folder; others, such as a changed
    // company, keep their own message.
    if (!failureCode(error)) throw error
    appendRuntimeLog(`Carga da balança: ${messageOf(error)}`)
    throw new Error(
      'A pasta de integração não recebeu o arquivo. Confira se ela ainda existe, se tem espaço e se o arquivo está aberto em outro programa.',
    )
  }
  assertStillOpen(company)
  const written = {
    lastHash: hash,
    lastExport: now(),
    lastCount: count,
    lastError: '',
    delivery: 'file-ready',
  } as const
  // Somebody may have chosen another folder meanwhile, in which no file is yet.
  const current = configurationOf(company)
  // The result still names the file that was written; only the stored state is left to the new
  // folder.
  const after = current.folder === folder ? changeConfiguration(company, written) : current
  return { ...after, file, count, deliveredToScale: false as const }
}

export async function open(): Promise<{ ok: true }> {
  const { folder } = configurationOf(openCompany())
  if (!folder || !existsSync(folder)) throw new Error('Gere o arquivo antes de abrir a pasta.')
  await state.desktop.openPath(folder)
  return { ok: true }
}

const folderIn = (root: string, { key }: LoadCompany): string => join(root, `Quorvo-${key}`)

/**
 * With 1 and "30" stored, { department: 2 } gives 2 and "30": what is undefined keeps its stored
 * value.
 */
const withTerms = (configuration: LoadConfiguration, { department, validityDays }: LoadTerms): LoadConfiguration => ({
  ...configuration,
  ...(department !== undefined && { department: Number(department) }),
  ...(validityDays !== undefined && { validityDays: textOf(validityDays) }),
})

/** Thousands of products are many: the till goes on while they are read and written down. */
const batchOf = (company: LoadCompany, terms: LoadTerms): Promise<LoadBatch> =>
  inTurns(withCheck(ofCompany(terms), () => assertStillOpen(company))) as Promise<LoadBatch>

function* ofCompany(terms: LoadTerms): Generator<void, LoadBatch> {
  return yield* catalog(yield* productsWithPlu(), terms)
}

const range = 500

function* productsWithPlu(): Generator<void, LoadProduct[]> {
  const found: LoadProduct[] = []
  const last = statement<number>(state.db, 'SELECT COALESCE(max(id), 0) FROM products').pluck().get()!
  // With 1200 as the highest id the pieces are 1 to 500, 501 to 1000 and 1001 to 1500: no id falls
  // into two, and gaps only make a piece smaller. An empty table gives no piece.
  for (let from = 0; from < last; from += range) {
    // The piece is fetched whole by all, so no query stays open over the yield.
    for (const product of statement<LoadProduct>(
      state.db,
      // By its row numbers: an index of active products would be read whole for every piece.
      `SELECT id, name, unit, price, scale_code, product_type FROM products NOT INDEXED
       WHERE id > ? AND id <= ? AND active = 1 AND COALESCE(deleted_at, '') = ''
         AND TRIM(COALESCE(scale_code, '')) <> ''
       ORDER BY id`,
    ).all(from, from + range))
      found.push(product)
    yield
  }
  return found
}
