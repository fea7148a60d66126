export { startDemoServer } from './demo-server'
