export { ControlLease, TaskControls } from './leases'
