/*
 * Lists four tutorials, one of them a live session, and records whether a company will attend it.
 * The session's start lies in the state that all companies share, while attendance lies with each
 * company. Building the list calls sessionOf, so either route may set or move the start.
 */
import { type CompanyRoutes, now, number, Refusal } from '../../ask'
import type { Company, State } from '../../state'

const minute = 60_000

/** In an hour from when somebody first looks, and anew some hours after it is over. */
function sessionOf(state: State): { liveStartsAt: string; liveStatus: string } {
  // Minutes since the start: negative before it, NaN when no readable start is stored.
  const age = () => (Date.now() - Date.parse(state.liveStartsAt ?? '')) / minute
  // The negation matters: NaN < 180 is false, so a missing start is set as well as one 180 minutes
  // old. With "age() >= 180" a missing start would stay missing.
  if (!(age() < 180)) state.liveStartsAt = new Date(Date.now() + 60 * minute).toISOString()
  // The age is read again because the start may just have moved. An age of -60 gives "scheduled",
  // 30 gives "live" and 100 gives "ended"; the first two minutes after the start still count as
  // "scheduled".
  const liveStatus = age() < 2 ? 'scheduled' : age() < 60 ? 'live' : 'ended'
  return { liveStartsAt: state.liveStartsAt!, liveStatus }
}

/**
 * The company's own answer is counted in: 42 when it goes, 41 when it does not.
 */
const attendanceOf = ({ attends = [] }: Company, id: number) => ({
  id,
  going: attends.includes(id),
  participantCount: 41 + Number(attends.includes(id)),
})

/** What the maker's site has published. The films are invented: their service knows none of them. */
const tutorialsOf = (state: State, company: Company) => [
  {
    ...{ id: 1, title: 'Venda rápida com leitor e teclado', category: 'Vendas', video_type: 'youtube' },
    description: 'Do primeiro código lido ao troco: uma venda inteira sem tirar a mão do teclado.',
    ...{ videoUrl: 'https://www.youtube.com/watch?v=QuorvoVid01', dashboardFeatured: 1 },
  },
  {
    ...{ id: 2, title: 'Cadastre produtos com foto e código de barras', category: 'Produtos', video_type: 'youtube' },
    description: 'Preço, custo, estoque mínimo e a foto que aparece no caixa.',
    videoUrl: 'https://youtu.be/QuorvoVid02',
  },
  {
    ...{ id: 3, title: 'Confira o caixa no fim do dia', category: 'Vendas', video_type: 'article' },
    description: 'O que contar, o que anotar e o que fazer quando falta dinheiro.',
    articleUrl: 'https://example.com/tutoriais/fechamento',
  },
  {
    ...{ id: 4, title: 'Tire suas dúvidas: fiado e carnê', category: 'Ao vivo', video_type: 'youtube' },
    description: 'Limite, juros, cobrança e renegociação, com perguntas de quem está no balcão.',
    ...{ videoUrl: 'https://www.youtube.com/live/QuorvoLive1', liveEnabled: true, dashboardFeatured: 1 },
    ...{ ...sessionOf(state), liveTimezone: 'America/Sao_Paulo', ...attendanceOf(company, 4) },
  },
]

export const tutorialRoutes: CompanyRoutes = {
  'GET /api/experience469.php': ({ state, company, query }) => {
    if (query.get('action') !== 'tutorials') throw new Refusal(422, 'Ação desconhecida.')
    return { ok: true, serverTime: now(), tutorials: tutorialsOf(state, company) }
  },
  'POST /api/experience469.php': ({ state, company, query, body }) => {
    const id = number(body.id)
    // Only an entry that has liveEnabled can be attended, here number 4. The id of a plain film is
    // refused like an unknown one.
    const session = tutorialsOf(state, company).find(one => one.id === id && 'liveEnabled' in one)
    if (query.get('action') !== 'rsvp' || !session) throw new Refusal(422, 'Este encontro não existe mais.')
    // Taken out first, so saying yes twice leaves one entry, and anything other than true
    // withdraws.
    company.attends = (company.attends ?? []).filter(one => one !== id)
    if (body.going === true) company.attends.push(id)
    return { ok: true, attendance: attendanceOf(company, id) }
  },
}
