/**
 * Comes as a result, because only a failure's text reaches the page: a PIN is missing or does not do. `field` is the one in
 * which the page asks for it.
 */
export type PinRefusal = { pinRefusal: { message: string; field: string } }
