import { MapPin } from 'lucide-react'
import { useState } from 'react'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { notify } from '../../shell/kit/notices/notify'
import { useForm } from '../form/form'
import { answers, askLater } from '../later'
import { bestPlace, mapAddress, placeSettings } from './place'

/** Where the shop stands on the map: deliveries are reckoned from there. */
export function CompanyPlace() {
  const form = useForm()
  const [searching, setSearching] = useState(false)
  const latitude = form.text('company_latitude')
  const longitude = form.text('company_longitude')

  async function search() {
    setSearching(true)
    form.say('Localizando endereço e coordenadas...')
    try {
      const { results = [] } = await askLater('address:company:lookup', {
        zipCode: form.text('company_zip'),
        address: form.text('company_address'),
        number: form.text('company_number'),
        neighborhood: form.text('company_neighborhood'),
        city: form.text('company_city'),
        state: form.text('company_state'),
      })
      const place = bestPlace(results)
      if (!place) throw new Error('Endereço não encontrado.')
      const { settings, located } = placeSettings(place)
      form.set(settings)
      if (!located) throw new Error('Endereço localizado, mas sem coordenadas válidas. Confira CEP e número.')
      form.say('Endereço e coordenadas localizados. Clique em Salvar configurações.')
      notify('Endereço e coordenadas preenchidos automaticamente.')
    } catch (failure) {
      const message = errorMessage(failure, 'Endereço não encontrado.')
      form.say(message)
      notify(message, 'error')
    } finally {
      setSearching(false)
    }
  }

  const canSearch = answers['address:company:lookup']
  if (!canSearch && !latitude) return null
  return (
    <div className="company-place wide">
      <p className="two">
        Ponto da empresa para entrega por raio
        <small className="quiet">
          {latitude && longitude ? `${latitude}, ${longitude}` : 'Use o botão de busca para localizar automaticamente.'}
        </small>
      </p>
      {canSearch && (
        <Button icon={MapPin} busy={searching && 'Localizando...'} onClick={search}>
          Buscar endereço e coordenadas
        </Button>
      )}
      {Number(latitude) !== 0 && Number(longitude) !== 0 && (
        <iframe title="Mapa da empresa" loading="lazy" src={mapAddress(Number(latitude), Number(longitude))} />
      )}
    </div>
  )
}
