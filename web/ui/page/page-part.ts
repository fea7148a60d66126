import { type AsyncComponentLoader, type Component, defineAsyncComponent } from 'vue'
import PartLoading from './PartLoading.vue'

/** A part that fills its place in the page and is fetched when first drawn: on a slow line it says so. */
export const pagePart = <Part extends Component>(loader: AsyncComponentLoader<Part>): Part =>
  defineAsyncComponent({ loader, loadingComponent: PartLoading })
