import { rendererApi } from '../shell/client'

/** Asks a subsystem that may not be part of this build; its refusal is then an ordinary failure. */
export const ask = rendererApi.invoke as unknown as <Result = Record<string, unknown>>(
  channel: string,
  payload?: unknown,
) => Promise<Result>
