/** By which Windows knows the program, and a video service that shows a film in it. */
export const APP_ID = 'com.squirrel.QuorvoOnline.QuorvoOnline'
