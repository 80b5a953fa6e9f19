/*
 * Binds the tab's channels to their handlers within byOperator: saving asks for the 'tables'
 * right, printing a cart's conference for an operator who isn't null, each with its own refusal.
 */
import { byOperator, byRight, byRule } from '../../access/guards'
import { printCartConference } from '../conference/cart'
import { printTableConference } from '../conference/table'
import { saveTab } from './save'

export const tabChannels = byOperator({
  'delivery:table:send-preparation': byRight(
    'tables',
    saveTab,
    'Seu operador não tem permissão para alterar mesas e comandas.',
  ),
  'delivery:table:print-conference': printTableConference,
  'pos:print-conference': byRule(
    operator => operator !== null,
    'Entre com o PIN de um funcionário antes de imprimir.',
    printCartConference,
  ),
})
