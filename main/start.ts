import { fileURLToPath } from 'node:url'
import { browserDesktop } from '../desktop/browser/desktop'
import { startProgram } from './frame/startup'

await startProgram({
  ...browserDesktop(),
  entryFile: fileURLToPath(new URL('../page/index.html', import.meta.url)),
})
