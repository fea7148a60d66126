export { applyProfileFormChanges, type ProfileFormChange, profileFormChanges } from './changes'
export { KeptProfile } from './kept-profile'
export { hasProfileContent, normalizeProfileForm, type ProfileNormalizeResult } from './normalize'
export { withQuickProfile } from './quick'
export { resumeMaterialToProfileForm } from './resume-to-profile'
export {
  profileFieldLabel,
  profileSectionCatalogue,
  type ProfileSectionInfo,
  type ProfileSectionKey,
  profileSectionSchema,
  profileSectionTable,
} from './sections'
export { formatListValue, hasContent, listFieldModes, type ListMode } from './values'
