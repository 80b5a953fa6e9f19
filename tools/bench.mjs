/* Measures the program on a large shop, which is made once and kept under data/. */

import { runBuilt } from './run-built.mjs'

await runBuilt('bench')
