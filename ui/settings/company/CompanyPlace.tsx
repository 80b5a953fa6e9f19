/*
 * Looks up the company's address and shows its point on a map. The search sends the address as it
 * stands in the shared form, saved or not, and writes what it finds back into that form, from
 * where the coordinates return to this component as text. Storing them is left to the form's own
 * save.
 */
import { MapPin } from 'lucide-react'
import { useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useForm } from '../form/form'
import { mapAddress, placeSettings } from './place'

/** Where the shop stands on the map: deliveries are reckoned from there. */
export function CompanyPlace() {
  const form = useForm()
  // On a managed terminal the search button is left out, but the coordinates and the map still
  // show.
  const { managedTerminal } = useShell('managedTerminal')
  const [searching, setSearching] = useState(false)
  const latitude = form.text('company_latitude')
  const longitude = form.text('company_longitude')

  async function search() {
    setSearching(true)
    form.say('Localizando endereço e coordenadas...')
    try {
      const { results } = await rendererApi.invoke('address:company:lookup', {
        zipCode: form.text('company_zip'),
        address: form.text('company_address'),
        number: form.text('company_number'),
        neighborhood: form.text('company_neighborhood'),
        city: form.text('company_city'),
        state: form.text('company_state'),
      })
      // Only the first result is used. placeSettings leaves out empty parts, so a number typed by
      // hand survives a result that has none.
      form.set(placeSettings(results[0]!))
      form.say('Endereço e coordenadas localizados. Clique em Salvar configurações.')
      notify('Endereço e coordenadas preenchidos automaticamente.')
    } catch (failure) {
      const message = errorMessage(failure, 'Endereço não encontrado.')
      form.say(message)
      notify(message, 'error')
    } finally {
      // Runs after success and failure alike; otherwise a failed search would leave the button
      // busy.
      setSearching(false)
    }
  }

  // Number('') is 0, so a missing coordinate keeps the map away, while '-23.9' and '-46.3' bring
  // it up.
  return (
    <div className="company-place wide">
      <p className="two">
        Ponto da empresa para entrega por raio
        <small className="quiet">
          {latitude && longitude ? `${latitude}, ${longitude}` : 'Use o botão de busca para localizar automaticamente.'}
        </small>
      </p>
      {!managedTerminal && (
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
