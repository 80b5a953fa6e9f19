import { Written } from '../../../desktop/channel'
import { localRegisterCode } from '../../computer/register-code'
import { noteDamage } from '../../database/files/damage'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'
import { tenantTransitionError } from '../../frame/tenant-context'
import type { Makings, ofTheHour, Readings } from '../../program/readings'
import { carryOut } from './carry-out'
import { closeReader } from './connection'
import { endThreads, haveThreads, inThread, type Task } from './threads'

type Reading = keyof Readings
type RequestOf<Name extends Reading> = Parameters<Readings[Name]>[0]
type OfTheHour<Name> = Name extends keyof typeof ofTheHour ? ReturnType<(typeof ofTheHour)[Name]> : unknown
type ResultOf<Name extends Reading> = ReturnType<Readings[Name]> & OfTheHour<Name>

/** A page that asks again says which answer it has; where that one still holds, it hears "unchanged" and nothing else. */
export type Known = { known?: string }
export type Marked = { mark?: string; unchanged?: true }

/** Reads a report while the till goes on selling, for the main process itself. */
export const readBeside = async <Name extends Reading>(
  reading: Name,
  request: RequestOf<Name>,
): Promise<ResultOf<Name>> => new Written<ResultOf<Name>>(await read(reading, request)).value()

/** The same for a channel: the page gets it as it was written beside the till. */
export const answerBeside = async <Name extends Reading>(
  reading: Name,
  { known, ...request }: RequestOf<Name> & Known,
): Promise<Written<ResultOf<Name> & Marked>> => new Written(await read(reading, request, known))

/** Long work without a database: the bytes of a file, or of a text. */
export const makeBeside = <Name extends keyof Makings>(
  making: Name,
  payload: Parameters<Makings[Name]>[0],
): Promise<Uint8Array> => carriedOut({ making, payload })

function read(reading: Reading, request: unknown, known?: string): Promise<Uint8Array> {
  // Made when somebody first asks for them, which a reading cannot.
  deviceFingerprint()
  localRegisterCode()
  return carriedOut({ databasePath: state.databasePath, reading, request, known })
}

async function carriedOut(task: Task): Promise<Uint8Array> {
  const { databasePath } = state
  try {
    return await inThreadOrHere(task)
  } catch (error) {
    // Reports and copies alone read old rows, and often nobody waits for them who would tell it.
    if (state.databasePath === databasePath) noteDamage(error)
    throw error
  }
}

async function inThreadOrHere(task: Task): Promise<Uint8Array> {
  const { currentOperator, activeCashSessionOverrideId } = state
  try {
    if (haveThreads()) return await inThread({ currentOperator, activeCashSessionOverrideId }, task)
  } catch (error) {
    // A computer on which no thread can start has none from here on.
    if (haveThreads()) throw error
  }
  return carryOut(task)
}

/** At another company's opening and at the program's end. */
export function endReadings(): void {
  endThreads(tenantTransitionError())
  closeReader()
}
