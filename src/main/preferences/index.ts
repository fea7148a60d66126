export { type LaunchSettings, readLaunchSettings } from './launch-settings'
export { loadPreferences, savePreferences } from './preferences-file'
