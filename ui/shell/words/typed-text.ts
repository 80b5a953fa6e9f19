/** A value in the field where it is typed: never trimmed, for the space that was just typed is one. */
export const typedText = (value: unknown): string => String(value ?? '')
