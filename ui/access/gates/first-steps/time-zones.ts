import type { BrazilTimezone } from '../../../../common/dates'

/** The country's time zones in the words of those who live in them, from east to west. */
export const brazilTimeZones: Record<BrazilTimezone, string> = {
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
