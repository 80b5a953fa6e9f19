import { expect, test } from 'vitest'
import { withoutPromise } from './send-change'

test.each([
  'O servidor demorou para responder. O PDV continuará usando o cache local e tentará novamente automaticamente.',
  'A conexão com o Cloud oscilou e excedeu o tempo de resposta. O PDV preservou os dados locais e continuará tentando automaticamente.',
])('a save that nobody repeats does not promise it: %s', said => {
  expect(withoutPromise(said)).toMatch(/^(O servidor demorou|A conexão com o Cloud oscilou).*salve novamente/)
  expect(withoutPromise(said)).not.toContain('automaticamente')
})
