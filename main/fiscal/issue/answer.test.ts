/*
 * Feeds readIssueAnswer one complete proof with a single aspect changed per row, and compares the
 * status and the beginning of the reason.
 */
import { expect, test } from 'vitest'
import { readIssueAnswer } from './answer'

/**
 * 20 digits, two for the model and 22 more make 44, which puts the model where the code slices it
 * out, at 20 to 22.
 */
const key = (model = '65') => `3526081122233300018${'1'}${model}${'0'.repeat(21)}1`
const proof = {
  ok: true,
  status: 'Autorizada',
  accessKey: key(),
  protocol: '1'.repeat(17),
  cStat: 100,
  model: 65,
  environment: 'production',
}

// An undefined in a change still overwrites the proof's value when spread, which is how a row
// takes a field away.
test.each([
  ['a whole proof', {}, 'authorized', ''],
  ['names in Portuguese', { accessKey: null, chave: key(), protocol: '', protocolo: '1'.repeat(15) }, 'authorized', ''],
  ['no word at all', { status: undefined, environment: undefined, cStat: '150' }, 'authorized', ''],
  ['a refusal in spite of it', { ok: false }, 'pending_confirmation', 'O emissor informou autorização'],
  ['a key of 43 digits', { accessKey: key().slice(1) }, 'pending_confirmation', 'O emissor informou autorização'],
  ['another model’s key', { accessKey: key('55') }, 'pending_confirmation', 'O emissor informou autorização'],
  ['a protocol of 16 digits', { protocol: '1'.repeat(16) }, 'pending_confirmation', 'O emissor informou autorização'],
  ['a test note', { environment: 'homologation' }, 'pending_confirmation', 'O emissor informou autorização'],
  ['a rejection’s number', { cStat: '539' }, 'pending_confirmation', 'O emissor informou autorização'],
  [
    'a note in contingency',
    { status: 'pending_confirmation', protocol: '', message: 'SEFAZ ainda não confirmou' },
    'pending_confirmation',
    'SEFAZ ainda não confirmou',
  ],
  ['no reason to wait', { status: 'submitting' }, 'submitting', 'Aguardando confirmação fiscal.'],
  ['a denial', { status: 'denegada', motivo: 'Emitente irregular' }, 'denegada', 'Emitente irregular'],
  ['nothing', { status: '', accessKey: '' }, 'rejected', 'A SEFAZ não autorizou o documento fiscal.'],
])('%s', (_, change, status, reason) => {
  const read = readIssueAnswer({ ...proof, ...change }, 'nfce', 'production')
  expect(read.status).toBe(status)
  // An empty expectation needs its own pattern, since an empty prefix would match whatever reason
  // came back.
  expect(read.reason).toMatch(reason ? new RegExp(`^${reason}`) : /^$/)
})
