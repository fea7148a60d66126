export { positionApi } from './position-api'
