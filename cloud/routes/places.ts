/*
 * Answers address questions from two fixed places, in the differing shapes of several lookup
 * services. The routes go through byCep, which wants an exact postcode, or matching, which looks
 * for a known street or postcode inside free text, and then rename the fields. An unknown postcode
 * ends differently by route: a plain answer with a flag, a refusal, or an empty result list.
 */
import { type CompanyRoutes, type OpenRoutes, Refusal, text } from '../ask'

/** Invented streets behind the postcode services, the geocoder and the service's own address search. */
const places = [
  { cep: '19990010', street: 'Rua das Acácias', neighborhood: 'Centro', latitude: -22.41, longitude: -50.57 },
  {
    cep: '19990020',
    street: 'Avenida dos Ipês',
    neighborhood: 'Jardim Primavera',
    latitude: -22.42,
    longitude: -50.58,
  },
].map(place => ({ ...place, city: 'Santa Rita do Exemplo', state: 'SP', ibge: '3599999' }))
type Place = (typeof places)[number]

/**
 * Compares digits alone, so '19990-010' finds 19990010. A missing postcode becomes '' and finds
 * nothing.
 */
const byCep = (cep = '') => places.find(place => place.cep === cep.replace(/\D/g, ''))
const matching = (words: string) => {
  // The place must occur in the words, not the words in the place: 'Rua das Acácias, 120' matches,
  // 'Acácias' by itself does not, nor does the street without its accent.
  const wanted = words.toLowerCase()
  return places.filter(
    place => wanted.includes(place.street.toLowerCase()) || wanted.replace(/\D/g, '').includes(place.cep),
  )
}
const label = (place: Place) => [place.street, place.neighborhood, place.city, place.state].join(', ')

export const openPlaceRoutes: OpenRoutes = {
  'GET /ws/:cep/json/': ({ params }) => {
    const place = byCep(params[0])
    // An unknown postcode is a normal answer here, while the two routes built on cepAnswer refuse
    // with 400.
    if (!place) return { erro: true }
    const { cep, street, neighborhood, city, state, ibge } = place
    return { cep, logradouro: street, bairro: neighborhood, localidade: city, uf: state, ibge }
  },
  'GET /api/cep/v1/:cep': ({ params }) => cepAnswer(params[0]),
  'GET /api/cep/v2/:cep': ({ params }) => {
    const { latitude, longitude, ...place } = cepAnswer(params[0])
    return { ...place, location: { type: 'Point', coordinates: { latitude, longitude } } }
  },
  'GET /search': ({ query }) =>
    matching([...query.values()].join(' ')).map(place => ({
      lat: String(place.latitude),
      lon: String(place.longitude),
      display_name: label(place),
      address: {
        road: place.street,
        suburb: place.neighborhood,
        city: place.city,
        state: place.state,
        postcode: place.cep,
      },
    })),
}

export const placeRoutes: CompanyRoutes = {
  'POST /api/address/lookup': ({ body }) => {
    const found = byCep(text(body.zipCode))
    // Without a postcode hit, the values of the whole body are joined and searched as free text,
    // whatever their field names.
    const results = found ? [found] : matching(Object.values(body).map(text).join(' '))
    return {
      ok: true,
      provider: 'Cloud local',
      results: results.map(place => ({ ...place, zip: place.cep, label: label(place) })),
      coordinatesReady: results.length > 0,
    }
  },
}

function cepAnswer(cep = ''): Place {
  const place = byCep(cep)
  if (!place) throw new Refusal(400, 'CEP não encontrado.')
  return place
}
