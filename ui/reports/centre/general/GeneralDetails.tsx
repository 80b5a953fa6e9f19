/** What the consolidated report shows above its table. */
export const GeneralDetails = () => null
