import type { Option } from '../../../../ui/shell/kit/record/fields'

type PetField = {
  /** The column that it fills. */
  name: string
  label: string
  options?: readonly Option[]
  /** What an empty choice shows. */
  usual?: string
  /** A line of text or a choice of texts unless it says something else; a switch is stored as its number. */
  kind?: 'code' | 'date' | 'kilos' | 'lines' | 'switch'
}

const unknown: Option = ['', 'Não informado']
const same = (labels: readonly string[]): Option[] => labels.map(label => [label, label])

/** All that is asked about an animal, in the order of its form. */
export const petFields: readonly PetField[] = [
  { name: 'name', label: 'Nome' },
  {
    name: 'species',
    label: 'Tipo / espécie',
    usual: 'Cachorro',
    options: same(['Cachorro', 'Gato', 'Hamster', 'Coelho', 'Ave', 'Peixe', 'Réptil', 'Outro']),
  },
  { name: 'breed', label: 'Raça' },
  { name: 'sex', label: 'Sexo', options: [unknown, ['female', 'Fêmea'], ['male', 'Macho']] },
  { name: 'size', label: 'Porte', options: [unknown, ...same(['Pequeno', 'Médio', 'Grande', 'Gigante'])] },
  { name: 'color', label: 'Cor' },
  { name: 'birth_date', label: 'Nascimento', kind: 'date' },
  { name: 'weight', label: 'Peso atual (kg)', kind: 'kilos' },
  { name: 'microchip', label: 'Microchip', kind: 'code' },
  {
    name: 'neutered',
    label: 'Castrado',
    kind: 'switch',
    usual: '0',
    options: [
      ['0', 'Não / não informado'],
      ['1', 'Sim'],
    ],
  },
  { name: 'allergies', label: 'Alergias', kind: 'lines' },
  { name: 'medical_conditions', label: 'Condições de saúde', kind: 'lines' },
  { name: 'medications', label: 'Medicamentos em uso', kind: 'lines' },
  { name: 'temperament', label: 'Temperamento', kind: 'lines' },
  { name: 'handling_notes', label: 'Cuidados no manejo', kind: 'lines' },
  { name: 'feeding_notes', label: 'Alimentação', kind: 'lines' },
  { name: 'notes', label: 'Observações', kind: 'lines' },
]

/** "Fêmea" for "female"; nothing where it isn't known. */
export const sexName = (sex: string | null | undefined): string => ({ female: 'Fêmea', male: 'Macho' })[sex ?? ''] ?? ''
