export const words = (text: string): string[] => text.trim().split(/\s+/)

/** Things with blanks in them. */
export const phrases = (text: string): string[] => text.trim().split(/\s*\|\s*/)
