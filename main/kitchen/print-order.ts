/** Prints what the kitchen prepares for a sale. */
export async function printKitchenOrder(_saleId: number, _source: 'local', _silent: boolean): Promise<void> {
  // TODO(kitchen): no kitchen printer can be set up yet.
  throw new Error('A impressora da cozinha ainda não está configurada.')
}
