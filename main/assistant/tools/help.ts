/*
 * Answers questions about the program from the guides, and finds the one screen that somebody
 * wants to see. Both tools end in actions built from a guide's title and path; navigate hands over
 * the link and the steps, and opens nothing itself.
 */
import { foldSearchText } from '../../../common/text'
import { assertCurrentOperatorManagement } from '../../access/rights'
import { type Guide, guides } from '../guide'
import type { Tool } from './tool'

const opens = ({ title, path }: Guide) => ({ label: `Abrir ${title}`, path })

/** The guides that share the most words with a question. Without a word in common the first ones are as good as any. */
function helpFor(question: unknown): (Guide & { score?: number })[] {
  const words = foldSearchText(question)
    .split(/\W+/)
    .filter(word => word.length > 2)
  const scored = guides.map(guide => {
    // The whole guide is searched as one text, folded like the question, so a word may also match
    // in the steps or inside a longer word.
    const text = foldSearchText(JSON.stringify(guide))
    return { ...guide, score: words.filter(word => text.includes(word)).length }
  })
  const found = scored.filter(({ score }) => score > 0).toSorted((one, other) => other.score - one.score)
  return found.length ? found.slice(0, 6) : guides.slice(0, 5)
}

const help: Tool = {
  find({ query }) {
    const found = helpFor(query)
    return { title: 'Ajuda do PDV', data: found, actions: found.slice(0, 5).map(opens) }
  },
}

const navigate: Tool = {
  find({ page }) {
    const guide = guides.find(({ key, path }) => key === page || path === page)
    if (!guide) throw new Error('Tela não encontrada. Consulte a ajuda.')
    // navigate carries no management flag, so the right is asked for here, and only for the guides
    // that need it.
    if (guide.management) assertCurrentOperatorManagement(managementQuestion)
    const { title, steps } = guide
    return { title: 'Abrir tela', data: { title, steps }, actions: [opens(guide)] }
  },
}

export const managementQuestion = 'consultar relatórios e dados financeiros no assistente'

export const helpTools = { help, navigate }
