import { shallowRef } from 'vue'
import * as parts from './float-parts'

/** Tests have at once what a page fetches after its first picture. */
export const useFloats = () => shallowRef(parts)
