import { fileURLToPath } from 'node:url'

/**
 * A certificate as a shop gets it, for tests and the example shop. It is worth nothing: made here, signed by itself, and
 * known to no tax office.
 */
export const testCertificate = {
  path: fileURLToPath(new URL('../../tests/certificate/a1-teste.pfx', import.meta.url)),
  fileName: 'a1-teste.pfx',
  password: 'teste123',
  holder: '11222333000181',
}
