export { profileApi } from './profile-api'
export { profileContentApi } from './profile-content-api'
export { isProfileReady, redirectToResumeUpload } from './profile-readiness'
export { useProfileStore } from './profile-store'
