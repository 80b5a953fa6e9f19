/** A date without its year or its hour is no value, and would be stored as none: whoever saves is led back to it. */
export function leadToHalfDate(place: ParentNode): boolean {
  const half = [...place.querySelectorAll<HTMLInputElement>('input:invalid')].find(({ validity }) => validity.badInput)
  half?.reportValidity()
  half?.focus()
  return !!half
}
