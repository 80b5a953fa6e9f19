/** What the consolidated report holds, and by what it is parted: fields of the column where one asks. */
export const GeneralFields = () => null
