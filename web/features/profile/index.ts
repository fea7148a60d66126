export { profileApi } from './profile-api'
export { isProfileReady, redirectToResumeUpload } from './profile-readiness'
export { useProfileStore } from './profile-store'
