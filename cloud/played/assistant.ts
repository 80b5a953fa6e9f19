import { Refusal } from '../ask'
import type { Rule } from '../behaviours'
import type { Company } from '../state'

const route = '/api/assistant469.php'

/** Seconds that each of its answers takes; whether there is an assistant is told within ten. */
const slow = 8

/** Lets the company's assistant be there or not, think for long, or fall silent in the middle of the next question. */
export function playAssistant(company: Company, rules: Rule[], how: string): void {
  const faults: Partial<Record<string, Rule['behaviour'][]>> = {
    on: [],
    off: [],
    slow: [{ late: slow * 1000 }],
    cut: [{ as: 'cut', once: true }],
  }
  const behaviours = faults[how]
  if (!behaviours) throw new Refusal(422, `It is ${Object.keys(faults).join(', ')}.`)
  company.assistantOff = how === 'off'
  rules.splice(0, rules.length, ...rules.filter(rule => rule.route !== route))
  rules.push(...behaviours.map(behaviour => ({ route, behaviour })))
}
