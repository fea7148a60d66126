/** What reads pictures, or null where it can't be installed. */
export const findPictureReader = () => import('./picture-pages').catch(() => null)
