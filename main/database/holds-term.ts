/** Whether one of the columns holds the folded `@term`. No search begins in one of them and ends in the next. */
export const holdsTerm = (...columns: readonly string[]): string =>
  `instr(pdv_fold(concat_ws(char(10), ${columns.join(', ')})), @term) > 0`
