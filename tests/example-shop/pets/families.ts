/*
 * Supplies the made-up tutors and pets of the pet shop as plain lists, worked out once when the
 * module loads. Nothing is random: the place in the list decides names, breeds, dates and gaps, so
 * each load gives the same data. A pet points to its tutor by place, not by id, as ids exist only
 * after saving.
 */
import type { Drawing } from '../pictures'

/* Who comes to the pet shop. Names, streets and phone numbers are invented. */

const firstNames = [
  ...['Ana Paula', 'Bruno', 'Camila', 'Diego', 'Elaine', 'Fábio', 'Gabriela', 'Heitor', 'Isabela', 'Joaquim'],
  ...['Kátia', 'Leonardo', 'Mariana', 'Natanael', 'Olívia', 'Paulo César', 'Renata', 'Sérgio', 'Tatiane', 'Vinícius'],
]
const lastNames = ['Andrade Lopes', 'Moura', 'Siqueira Brandão']

const streets = ['Rua das Palmeiras', 'Rua Aurora', 'Avenida Paulo Setúbal', 'Travessa do Lago', 'Rua Doze de Maio']

/**
 * Twenty first names with three last names give exactly 60 different people: place 0 and place 20
 * share the first name but not the last. A 61st would find no last name. The phone number keeps
 * its length, as the counted part stays at seven digits up to the last tutor.
 */
export const tutors = Array.from({ length: 60 }, (_, at) => ({
  name: `${firstNames[at % firstNames.length]} ${lastNames[Math.trunc(at / firstNames.length)]}`,
  phone: `1198${String(7_100_000 + at * 137)}`,
  email: at % 3 ? '' : `tutor${at + 1}@exemplo.test`,
  zipCode: '04110000',
  address: streets[at % streets.length],
  number: String(12 + at * 7),
  neighborhood: at % 2 ? 'Vila Mariana' : 'Saúde',
  city: 'São Paulo',
  state: 'SP',
  // Every fifth was never asked, and one said no.
  ...(at % 5 !== 4 && {
    whatsappConsent: at !== 7,
    whatsappCategories: at % 2 ? ['appointment', 'health_reminder'] : [],
  }),
}))

/**
 * Apart from the drawing, these fields go into the pet's record under the same names.
 */
type Breed = { species: string; breed: string; size: string; weight: number; drawing: Drawing }

const breeds: Breed[] = [
  { species: 'Cachorro', breed: 'Vira-lata', size: 'Médio', weight: 14.2, drawing: ['dog', '#c08a52', '', '#7c4a20'] },
  { species: 'Cachorro', breed: 'Poodle', size: 'Pequeno', weight: 6.4, drawing: ['dog', '#efe9df', '', '#d8cdbb'] },
  { species: 'Cachorro', breed: 'Labrador', size: 'Grande', weight: 31, drawing: ['dog', '#e2b866', '', '#c4923c'] },
  { species: 'Cachorro', breed: 'Shih-tzu', size: 'Pequeno', weight: 5.8, drawing: ['dog', '#f4efe6', '', '#8a6a4a'] },
  { species: 'Gato', breed: 'SRD', size: 'Pequeno', weight: 4.1, drawing: ['cat', '#8d8f94', '', '#6c6e73'] },
  {
    species: 'Cachorro',
    breed: 'Rottweiler',
    size: 'Gigante',
    weight: 46.5,
    drawing: ['dog', '#3a302a', '', '#1f1a17'],
  },
  { species: 'Cachorro', breed: 'Dachshund', size: 'Pequeno', weight: 8.3, drawing: ['dog', '#8a4b2a', '', '#5d2f18'] },
  { species: 'Gato', breed: 'Siamês', size: 'Pequeno', weight: 3.9, drawing: ['cat', '#e6d9c3', '', '#5b4636'] },
  {
    species: 'Cachorro',
    breed: 'Golden Retriever',
    size: 'Grande',
    weight: 29.4,
    drawing: ['dog', '#d99a4a', '', '#b87a30'],
  },
]

/**
 * Pets step through these 24 names by fives. As 5 and 24 share no divisor, 24 pets in a row get 24
 * different names; another length may bring repeats sooner.
 */
const names = [
  ...['Rex', 'Mel', 'Thor', 'Luna', 'Frajola', 'Brutus', 'Salsicha', 'Nina', 'Bento', 'Pipoca', 'Amora', 'Bidu'],
  ...['Jade', 'Zeus', 'Cacau', 'Tobias', 'Lola', 'Fred', 'Paçoca', 'Belinha', 'Simba', 'Marvin', 'Dori', 'Chico'],
]

/**
 * Each entry fills different fields, and a pet without one simply lacks them.
 */
const watchful = [
  { allergies: 'Shampoo com perfume', handlingNotes: 'Focinheira para cortar as unhas' },
  { medicalConditions: 'Cardiopata', medications: 'Enalapril 5 mg, 1 vez ao dia' },
  { temperament: 'Não se dá com outros cães' },
]

/** Every tutor brings one animal, every fourth another one. */
export const pets = Array.from({ length: 75 }, (_, at) => {
  // The drawing is taken out because the record is later handed over whole for saving, while the
  // picture is made separately.
  const { drawing, ...animal } = breeds[at % breeds.length]!
  // Pets 60 to 74 are second animals and belong to tutors 0, 4, 8 and so on up to 56; a 76th pet
  // would point past the last tutor. Birth dates stay valid because the month is 01 to 09 and the
  // day 10 to 18: pet 10 is born on 2024-02-11. Every sixth pet needs care, and dividing its place
  // by 6 takes the notes in turn: pet 0 the first, pet 6 the second, pet 18 the first again.
  return {
    drawing,
    /** The place of its tutor in the list above. */
    tutor: at < tutors.length ? at : (at - tutors.length) * 4,
    record: {
      ...animal,
      name: names[(at * 5) % names.length]!,
      sex: at % 2 ? 'female' : 'male',
      birthDate: `20${14 + (at % 11)}-0${1 + (at % 9)}-1${at % 9}`,
      neutered: at % 3 > 0,
      microchip: at % 4 ? '' : `9810200${String(10_000_000 + at * 7919)}`,
      ...(at % 6 === 0 && watchful[(at / 6) % watchful.length]),
    },
  }
})
