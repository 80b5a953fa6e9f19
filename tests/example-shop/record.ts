/** Easier ones are refused. */
export const ownerPin = '2580'

/** What the example company's first steps ask for. */
export const companyRecord = {
  company_name: 'Mercearia Santa Rita',
  company_document: '11222333000181',
  company_phone: '11987654321',
  company_email: 'loja@exemplo.test',
  company_address: 'Rua das Flores, 10',
  company_city: 'São Paulo',
  company_state: 'SP',
  company_zip: '01001000',
}

/** A barcode from its first twelve figures. */
export function ean13(figures: string): string {
  const sum = [...figures].reduce((total, figure, at) => total + Number(figure) * (at % 2 ? 3 : 1), 0)
  return `${figures}${(10 - (sum % 10)) % 10}`
}
