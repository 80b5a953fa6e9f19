/**
 * Whether a fitment, under this name in a query, says that its part may be sold for the vehicle. One that must be checked
 * at the counter may; one that is marked "não vender" is stored to be remembered, and never counts.
 */
export const fits = (fitment = 'f'): string => `(${fitment}.compatibility_status <> 'incompatible')`
