/** Where the program asks for its company's account record; the local cloud answers at the same address. */
export const accountStatusRoute = '/api/account/status'
