import { expect, test } from 'vitest'
import { productImageUrl } from './product-image'

test.each([
  ['C:\\fotos\\café 1.png', 'quorvo-image://local/?source=C%3A%5Cfotos%5Ccaf%C3%A9%201.png&v=a%2Fbc'],
  ['file:///fotos/1.png', 'quorvo-image://local/?source=file%3A%2F%2F%2Ffotos%2F1.png&v=a%2Fbc'],
  ['/fotos/1.png', 'quorvo-image://local/?source=%2Ffotos%2F1.png&v=a%2Fbc'],
  ['//loja.com/1.png', '//loja.com/1.png'],
  [' HTTPS://loja.com/1.png ', 'HTTPS://loja.com/1.png'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['fotos/1.png', 'fotos/1.png'],
  [null, ''],
])('the picture %s is at %s', (path, address) => {
  expect(productImageUrl(path, { cloud_image_hash: 'a/b', cloud_image_signature: 'c' })).toBe(address)
})
