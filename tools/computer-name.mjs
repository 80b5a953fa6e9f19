import { syncBuiltinESMExports } from 'node:module'
import os from 'node:os'

/* Read before a program whose computer is only played: on one machine all of them would have the same name. */
const name = process.env.QUORVO_COMPUTER_NAME
os.hostname = () => name
syncBuiltinESMExports()
