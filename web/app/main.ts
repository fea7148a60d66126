import '@/web/ui/theme.css'
import { startApp } from './start'

startApp('#app')
