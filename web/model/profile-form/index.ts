export { applyProfileFormChanges, type ProfileFormChange, profileFormChanges } from './changes'
export {
  type CompletenessDimension,
  emptyCompletenessDimensions,
  type ProfileCompleteness,
  profileCompleteness,
} from './completeness'
export { KeptProfile, ToldProfile } from './kept-profile'
export { hasProfileContent, normalizeProfileForm, type ProfileNormalizeResult } from './normalize'
export { formToAddTo, withQuickProfile } from './quick'
export { resumeMaterialToProfileForm } from './resume-to-profile'
export {
  profileFieldLabel,
  profileSectionCatalogue,
  type ProfileSectionInfo,
  type ProfileSectionKey,
  profileSectionSchema,
  profileSectionTable,
} from './sections'
export {
  formatListValue,
  hasContent,
  isRecord,
  listFieldModes,
  type ListMode,
  type LooseRecord,
  sameValue,
} from './values'
