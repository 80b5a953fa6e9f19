/*
 * Carries out a remote command once and keeps its result, so that a repeated command gets the
 * stored answer. A command goes through perform, then through finish if its handler has work for
 * afterwards. A row marked unfinished lets that second part run again after a crash without
 * repeating the first.
 */
import { durably } from '../../database/durable'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext } from '../../frame/tenant-context'
import { pullSharedCatalogChanges } from '../catalog/download/pull'
import type { CommandResult, RemoteCommand, RemoteCommandHandler } from './command'
import { commandDone, type Done, markOf, rememberDone } from './done'
import { remoteCommandHandlers } from './handlers'

/** Far more than any order or sale takes. */
const mostCharacters = 1_000_000

/**
 * Looking at own properties only keeps a type such as "constructor" from finding something
 * inherited.
 */
export const handlerOf = (type: string): RemoteCommandHandler | undefined =>
  Object.hasOwn(remoteCommandHandlers, type) ? remoteCommandHandlers[type] : undefined

export type CarriedOut = { result: CommandResult; repeated: boolean }

/** Does a command, or answers as it did the first time. It fails only where nothing was done. */
export async function carryOut(command: RemoteCommand, context: TenantRequestContext): Promise<CarriedOut> {
  const handler = handlerOf(command.type)
  if (!handler) throw new Error('Comando remoto não reconhecido.')
  const known = commandDone(command)
  const done = known ?? (await perform(command, handler, context))
  if (done.finished) return { result: done.result, repeated: !!known }

  const result = await finish(command, done.result, handler)
  // The company may have changed during the wait, and the note must not land in another one's
  // database.
  assertTenantRequestContext(context)
  note(command, result)
  return { result, repeated: !!known }
}

async function perform(
  command: RemoteCommand,
  handler: RemoteCommandHandler,
  context: TenantRequestContext,
): Promise<Done> {
  const { payload } = command
  if (JSON.stringify(payload).length > mostCharacters) throw new Error('Comando remoto grande demais para este caixa.')
  if (handler.freshCatalog) {
    await fetchCatalog()
    assertTenantRequestContext(context)
  }
  const finished = !handler.afterwards
  if (handler.run)
    return durably(state.db, () => {
      const result = handler.run(payload, markOf(command))
      // Stored in the same transaction as the work, so neither can exist without the other.
      rememberDone(command, result, finished)
      return { result, finished }
    })

  const result = await handler.outside(payload)
  assertTenantRequestContext(context)
  // With work still to come afterwards nothing is noted here: a crash before the final note makes
  // the outside part run again.
  if (finished) note(command, result)
  return { result, finished }
}

/** What was done outside stays done, also when the disk is full. */
function note(command: RemoteCommand, result: CommandResult): void {
  try {
    durably(state.db, () => rememberDone(command, result, true))
  } catch (error) {
    // The result is still returned, but a repeat of the command will not be recognized.
    appendRuntimeLog(`Comando remoto ${command.id} feito, mas não anotado: ${messageOf(error)}`)
  }
}

async function fetchCatalog(): Promise<void> {
  try {
    await pullSharedCatalogChanges({ forceFull: false })
  } catch (error) {
    appendRuntimeLog(`Catálogo pré-pedido móvel pendente: ${messageOf(error) || 'falha desconhecida'}`)
  }
}

async function finish(
  { id, type, payload }: RemoteCommand,
  result: CommandResult,
  { afterwards }: RemoteCommandHandler,
): Promise<CommandResult> {
  try {
    // Fields from the later work replace those of the same name; undefined adds nothing.
    return { ...result, ...(await afterwards?.(result, payload, { fetchCatalog: pullSharedCatalogChanges })) }
  } catch (error) {
    const warning = messageOf(error) || 'falha desconhecida'
    appendRuntimeLog(`Comando remoto ${id} (${type}) feito com aviso: ${warning}`)
    // The warning is stored as part of a finished result, so the failed work is not tried again.
    return { ...result, warning }
  }
}
