import type { BrazilTimezone } from '../../../common/dates'
import type { Options } from '../form/fields'

export const businessSegments: Options = [
  ['market', 'Mercado / mercearia'],
  ['bakery', 'Padaria'],
  ['butcher', 'Açougue'],
  ['graphics', 'Gráfica'],
  ['pharmacy', 'Farmácia / drogaria'],
  ['produce', 'Quitanda / hortifruti'],
  ['clothing', 'Roupas / calçados'],
  ['restaurant', 'Restaurante / lanchonete'],
  ['general', 'Comércio geral'],
]

const timezones: Record<BrazilTimezone, string> = {
  'America/Noronha': 'Fernando de Noronha • UTC-2',
  'America/Sao_Paulo': 'Brasília, Sul e Sudeste • UTC-3',
  'America/Fortaleza': 'Ceará e parte do Nordeste • UTC-3',
  'America/Recife': 'Pernambuco e parte do Nordeste • UTC-3',
  'America/Bahia': 'Bahia • UTC-3',
  'America/Maceio': 'Alagoas e Sergipe • UTC-3',
  'America/Belem': 'Pará (Belém), Amapá e Maranhão • UTC-3',
  'America/Araguaina': 'Tocantins • UTC-3',
  'America/Santarem': 'Oeste do Pará • UTC-3',
  'America/Cuiaba': 'Mato Grosso • UTC-4',
  'America/Campo_Grande': 'Mato Grosso do Sul • UTC-4',
  'America/Manaus': 'Amazonas (Manaus) • UTC-4',
  'America/Porto_Velho': 'Rondônia • UTC-4',
  'America/Boa_Vista': 'Roraima • UTC-4',
  'America/Rio_Branco': 'Acre • UTC-5',
  'America/Eirunepe': 'Oeste do Amazonas • UTC-5',
}
export const timezoneOptions: Options = Object.entries(timezones)

/** Stored as they are read. */
export const legalForms: Options = [
  'MEI',
  'EI',
  'SLU',
  'LTDA',
  'EIRELI (cadastro legado)',
  'SA',
  'Associação / cooperativa',
  'Produtor rural',
  'Autônomo / pessoa física',
  'Outro',
].map(form => [form, form])

export const companySizes: Options = [
  ['MEI', 'MEI'],
  ['ME', 'Microempresa (ME)'],
  ['EPP', 'Empresa de Pequeno Porte (EPP)'],
  ['OTHER', 'Demais portes'],
]

export const taxRegimes: Options = [
  ['simples', 'Simples Nacional'],
  ['mei', 'SIMEI / MEI'],
  ['presumido', 'Lucro Presumido'],
  ['real', 'Lucro Real'],
  ['isento', 'Não contribuinte / serviço'],
]
