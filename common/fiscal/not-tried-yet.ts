/** What a sale in the fiscal queue says for itself as long as nobody has answered for its note: no error, only a wait. */
export const notTriedYet = {
  sold: 'Aguardando primeira tentativa de emissão fiscal.',
  asked: 'Aguardando autorização fiscal.',
  paid: 'Pagamento integral confirmado. Aguardando autorização fiscal.',
  forgotten: 'Solicitação fiscal de produção ainda sem autorização da SEFAZ',
}

export const isNotTriedYet = (said: string): boolean => Object.values(notTriedYet).includes(said)
