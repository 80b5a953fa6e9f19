/*
 * Runs the cloud as a process of its own, set up by command-line flags, until a signal ends it. A
 * first company and the library are filled in only where the state has none, so a kept state file
 * isn't seeded twice.
 */
import { writeFileSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { fillLibrary } from './library-goods'
import { startCloud } from './server'

/** The local cloud on its own: `--port 8790 --state file.json --certificate file.pem`. */
const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8790' },
    state: { type: 'string' },
    certificate: { type: 'string' },
  },
})

try {
  const cloud = await startCloud({ port: Number(values.port), stateFile: values.state })
  if (cloud.state.companies.length === 0) {
    cloud.addCompany({
      name: 'Mercearia Santa Rita',
      email: 'loja@exemplo.test',
      password: 'loja1234',
      recoveryCode: '12345678',
      connectedProviders: ['mercadopago'],
    })
    console.log('A first company: loja@exemplo.test, password loja1234.')
  }
  if (cloud.state.library.length === 0) fillLibrary(cloud.state)
  if (values.certificate) writeFileSync(values.certificate, cloud.certificate)
  console.log(`The local cloud listens on ${cloud.url} and ${cloud.secureUrl}.`)

  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    // The exit waits for `close`, which saves the state last. A second signal of the same kind
    // finds no handler and ends the process at once.
    process.once(signal, () => void cloud.close().then(() => process.exit(0)))
  }
} catch (error) {
  console.error((error as Error).message)
  process.exitCode = 1
}
