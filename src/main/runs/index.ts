export { ControlLease, TaskControls } from './leases'
export { createTaskControl, type TaskControl, type TaskControlParts } from './task-control'
