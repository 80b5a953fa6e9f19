import { type Fields, textOf } from '../../common/fields'
import { parsed, recordOf } from '../../common/json'
import { assertCurrentOperatorManagement } from '../access/rights'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { previewForAssistant } from './preview'
import { type AssistantScope, assertScope } from './scope'
import { helpTools, managementQuestion } from './tools/help'
import { recordTools } from './tools/records'
import { reportTools } from './tools/reports'
import type { AssistantCard, Tool } from './tools/tool'

const tools: { readonly [name: string]: Tool } = { ...helpTools, ...reportTools, ...recordTools }

/** Carries out what the model asks for, with the rights of whoever has asked it. */
async function runTool(name: string, args: Fields, scope: AssistantScope): Promise<AssistantCard> {
  assertScope(scope)
  if (!Object.hasOwn(tools, name)) throw new Error('Ação não permitida ao assistente.')
  const tool = tools[name]!
  if (tool.management) assertCurrentOperatorManagement(managementQuestion)
  const { title, data, actions, period = null, whole } = await tool.find(args, scope)
  assertScope(scope)
  return {
    title,
    period,
    data: whole ? data : previewForAssistant(data),
    actions,
    queriedAt: now(),
    readOnly: true,
  }
}

export type ToolResult = { card?: AssistantCard; output: string }

/** What the model reads. It may answer without the data, or ask for something else. */
export async function answerCall(call: Fields, scope: AssistantScope): Promise<ToolResult> {
  try {
    const args = textOf(call.arguments)
    const asked = parsed(args)
    if (args && asked === null && args !== 'null') throw new Error('Os argumentos não puderam ser lidos.')
    const card = await runTool(textOf(call.name), recordOf(asked), scope)
    return { card, output: JSON.stringify(card) }
  } catch (error) {
    // Nobody hears of a failure, either, who did not ask.
    assertScope(scope)
    return { output: JSON.stringify({ error: messageOf(error).slice(0, 300), dataUnavailable: true }) }
  }
}
