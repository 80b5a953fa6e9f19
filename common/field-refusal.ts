/**
 * Comes as a result, because only a failure's text reaches the page: what was sent will not do, and `field` is where it is
 * put right, or where the page asks for a PIN.
 */
export type FieldRefusal = { fieldRefusal: { message: string; field: string } }
