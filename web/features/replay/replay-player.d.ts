/** The player's files as the build serves them, written by it. */
declare module 'virtual:replay-player' {
  interface PlayerFile {
    path: string
    /** What the browser checks the file against. */
    integrity: string
  }
  export const playerFiles: { script: PlayerFile; style: PlayerFile }
}
