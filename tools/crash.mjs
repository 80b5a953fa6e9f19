/* Kills the program in the middle of sales, 200 times or as often as asked, and counts what is left. */

import { runBuilt } from './run-built.mjs'

await runBuilt('crash')
