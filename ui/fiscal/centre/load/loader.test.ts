import { expect, test, vi } from 'vitest'
import { loadFiscalCenter } from './loader'

/** A main process whose answers come when the test says so. */
function slowProgram(answers: Record<string, unknown>) {
  const asked: string[] = []
  const waiting = new Map<string, () => void>()
  const ask = (channel: string) => {
    asked.push(channel)
    return new Promise((resolve, reject) =>
      waiting.set(channel, () => {
        // A channel without an entry resolves to undefined, and an Error entry makes the request
        // fail.
        const answer = answers[channel]
        if (answer instanceof Error) reject(answer)
        else resolve(answer)
      }),
    )
  }
  const answer = async (...channels: string[]) => {
    for (const channel of channels) waiting.get(channel)!()
    // The timer fires after the pending promise callbacks, so the loader has put its next
    // questions by the time answer returns.
    await new Promise(resolve => setTimeout(resolve))
  }
  return { ask, asked, answer }
}
/**
 * Asked together with the set-up; readiness is not among them, as it waits for the set-up's
 * answer.
 */
const rest = ['fiscal:cloud-status', 'fiscal:queue', 'fiscal:uf-catalog']

test('what is stored comes first and alone; a second press joins the first', async () => {
  const program = slowProgram({
    'fiscal:snapshot472': { localSnapshot: true },
    'fiscal:config:get': { config: { state: 'SP' } },
    'fiscal:readiness': { score: 88 },
    'fiscal:queue': new Error('Entre como operador.'),
  })
  const hear = { snapshot: vi.fn(), readiness: vi.fn(), progress: vi.fn(), error: vi.fn() }
  const centre = loadFiscalCenter(program.ask, hear)
  const loading = centre.load()
  expect(centre.load()).toBe(loading)
  expect(program.asked).toEqual(['fiscal:snapshot472'])

  await program.answer('fiscal:snapshot472')
  expect(hear.snapshot).toHaveBeenCalledOnce()
  await program.answer('fiscal:config:get', ...rest)
  await program.answer('fiscal:readiness')
  await loading
  expect(hear.readiness).toHaveBeenCalledWith({ score: 88 })
  expect(hear.progress.mock.calls).toEqual([[true], [false]])
  // The empty text clears the last error at the start; the queue's failure is then told without
  // stopping the load.
  expect(hear.error.mock.calls).toEqual([[''], ['Entre como operador.']])
})

test('a set-up that is only this computer’s copy is not judged, and a closed screen hears nothing', async () => {
  const program = slowProgram({ 'fiscal:config:get': { config: {}, offlineFallback: true } })
  const hear = { config: vi.fn(), status: vi.fn(), error: vi.fn() }
  const centre = loadFiscalCenter(program.ask, hear)
  centre.load()
  await program.answer('fiscal:snapshot472')
  await program.answer('fiscal:config:get')
  expect(hear.error).toHaveBeenLastCalledWith('Consulta indisponível. Exibindo os dados salvos.')
  centre.dispose()
  // These were asked before the screen closed, so their answers still arrive and must be dropped.
  await program.answer(...rest)
  expect(program.asked).not.toContain('fiscal:readiness')
  expect(hear.status).not.toHaveBeenCalled()
})
