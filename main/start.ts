import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { openDesktop } from '../desktop/browser/desktop'
import { version } from '../package.json'
import { startProgram } from './frame/startup'

const file = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const certificate = process.env.QUORVO_CLOUD_CERTIFICATE

await startProgram({
  ...openDesktop({
    version,
    // Decided by the build that makes the installer, so that nobody can turn an installed program into a served one.
    packaged: import.meta.env.VITE_PACKAGED === '1',
    resources: file('../../assets'),
    port: Number(process.env.QUORVO_PORT) || 0,
    certificates: certificate ? [readFileSync(certificate, 'utf8')] : [],
  }),
  entryFile: file('../page/index.html'),
})
