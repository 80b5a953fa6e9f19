/** In what a vehicle is looked for, as its index keeps it: without accents, in small letters. */
export const vehicleText = "pdv_fold(make || ' ' || model || ' ' || version || ' ' || engine || ' ' || fuel)"
