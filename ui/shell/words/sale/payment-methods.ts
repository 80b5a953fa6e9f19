type PaymentMethod = { id: number; kind: string; active?: unknown }

const isOff = (active: unknown) => active === false || active === 0 || active === '0'

/** What the checkout offers: one PIX only, the chosen one, so that nobody charges through the wrong account. */
export function visiblePaymentMethods<Method extends PaymentMethod>(
  methods: readonly Method[],
  selectedPixId: number | null,
  all = false,
): Method[] {
  const active = methods.filter(method => !isOff(method.active))
  if (all) return active
  const pixMethods = active.filter(({ kind }) => kind === 'pix')
  const pix = pixMethods.find(({ id }) => id === selectedPixId) ?? pixMethods[0]
  return active.filter(method => method.kind !== 'pix' || method === pix)
}
