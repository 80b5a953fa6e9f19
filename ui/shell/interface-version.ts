/** Version of the interface, as dialogs and the selling screen show it. The installed program has its own. */
export const interfaceVersion = '2.0.544'
