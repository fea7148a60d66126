import { positionKinds } from './positions/kinds'
import { profileKinds } from './profiles/kinds'
import { supportKinds } from './support/kinds'

/** Everything that the server keeps. The names stand in stored data: renaming one loses its records. */
export const keptKinds = { ...profileKinds, ...positionKinds, ...supportKinds }
