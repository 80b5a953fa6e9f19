import { Package } from 'lucide-react'
import { useState } from 'react'
import type { Fields } from '../../../common/fields'
import { textOf } from '../../../common/fields'
import { Icon } from '../../shell/kit/buttons/Icon'
import { productImageUrl } from '../../shell/words/products/product-image'

/** A product's picture; where there is none, or none that loads, a sign in its place. */
export function ProductPhoto({ product, alt = '' }: { product: Fields; alt?: string }) {
  const address = productImageUrl(textOf(product.image_path), product)
  const [failed, setFailed] = useState('')
  if (!address || failed === address)
    return (
      <span className="photo" title={alt || undefined}>
        <Icon of={Package} />
      </span>
    )
  return <img className="photo" src={address} alt={alt} loading="lazy" onError={() => setFailed(address)} />
}
