/** Where the shell kept this user's data before the program named its own folder; older installations lie there. */
export const originalFolders = { userData: '' }
