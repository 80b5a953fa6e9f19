/*
 * Draws the top of an animal's record: photo or paw, description, names and phone, then a notice
 * if there is something to beware of. It serves stored animals as well as one still being typed.
 */
import { PawPrint } from 'lucide-react'
import { phoneText } from '../../../../common/text'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { productImageUrl } from '../../../../ui/shell/words/products/product-image'
import type { Pet } from '../../main/records/pets/read'
import { clinicalAlert, describedPet } from './pet-words'

/**
 * Just the two names are required, so that a half-typed animal can be shown; the rest may be
 * missing.
 */
type Shown = Pick<Pet, 'name' | 'customer_name'> & Partial<Pet>

/** The animal and its tutor; what it may not have stands above all else. */
export function PetHead({ pet }: { pet: Shown }) {
  const address = productImageUrl(pet.photo_path)
  // The alert sets the tone of the notice: with one it is an error, even when handling notes share
  // it. Notes alone make a warning, and with neither there is no notice.
  const danger = clinicalAlert(pet)
  return (
    <>
      <div className="portrait">
        {address ? (
          <img className="photo" src={address} alt={`Foto de ${pet.name || 'pet'}`} />
        ) : (
          <span className="photo">
            <Icon of={PawPrint} />
          </span>
        )}
        <div className="two">
          <small className="quiet">{describedPet(pet)}</small>
          <h2>{pet.name}</h2>
          <span>{pet.customer_name}</span>
          <small className="quiet">{phoneText(pet.customer_whatsapp || pet.customer_phone)}</small>
        </div>
      </div>
      {(danger || pet.handling_notes) && (
        <Notice type={danger ? 'error' : 'warning'}>
          {danger && (
            <>
              <b>Atenção clínica</b>
              <br />
              {danger}
            </>
          )}
          {danger && pet.handling_notes && <br />}
          {pet.handling_notes}
        </Notice>
      )}
    </>
  )
}
