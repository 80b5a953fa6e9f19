import type { Fields } from '../../common/fields'
import { Written } from '../../desktop/channel'

/** The channels that the assistant may read. None of them writes anything. */
export type ReadChannel =
  | 'reports:run'
  | 'reports:studio-overview'
  | 'reports:products-sold'
  | 'reports:inventory-balance'
  | 'products:selection-list'
  | 'products:get'
  | 'customers:picker-search'
  | 'customer:detail'
  | 'credit:summary'
  | 'credit:booklet:detail'
  | 'autoparts:reports'
  | 'petshop:reports:summary'

export type AssistantSources = { [Channel in ReadChannel]?: (input: never) => unknown }

/** Filled at the start by the program. What a line of business doesn't have is missing. */
export const assistantSources: AssistantSources = {}

/** Reads as the page would, without its way in: whoever calls has asked for the right. */
export async function readSource(channel: ReadChannel, input: Fields): Promise<unknown> {
  const source = assistantSources[channel] as ((input: Fields) => unknown) | undefined
  if (!source) throw new Error('Consulta indisponível nesta versão.')
  const answer = await source(input)
  return answer instanceof Written ? answer.value() : answer
}
