export { type DemoServer, startDemoServer } from './demo-server'
