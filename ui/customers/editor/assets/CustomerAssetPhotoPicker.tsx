import { Image } from 'lucide-react'
import { textOf } from '../../../../common/fields'
import { choosePhoto } from '../../../catalog/products/choose-photo'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { productImageUrl } from '../../../shell/words/products/product-image'

/** The photo of a vehicle or of an animal, as the page can show it. */
const customerAssetImageUrl = (path: unknown): string => productImageUrl(textOf(path))

type PhotoProps = { value: string; label: string; onChange(path: string): void }

export function CustomerAssetPhotoPicker({ value, label, onChange }: PhotoProps) {
  const address = customerAssetImageUrl(value)

  return (
    <div className="portrait">
      {address ? (
        <img className="photo" src={address} alt={label} />
      ) : (
        <span className="photo">
          <Icon of={Image} />
        </span>
      )}
      <span className="two">
        <b>{label}</b>
        <small className="quiet">Opcional • JPG, PNG ou WEBP otimizado no computador</small>
        <Button look="ghost" onClick={() => choosePhoto(onChange)}>
          {value ? 'Trocar foto' : 'Escolher foto'}
        </Button>
        {value && (
          <Button look="ghost" onClick={() => onChange('')}>
            Remover
          </Button>
        )}
      </span>
    </div>
  )
}
