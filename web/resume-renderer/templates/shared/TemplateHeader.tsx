import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'

interface HeaderStyles {
  header: Style
  title?: Style
  identity: Style
  name: Style
  contactList: Style
  contactItem: Style
  contactText?: Style
}

interface TemplateHeaderProps {
  styles: HeaderStyles
  /** Below photograph and name instead of beside the photograph. */
  contactListOutsideTitle?: boolean
}

export function TemplateHeader({ styles, contactListOutsideTitle = false }: TemplateHeaderProps) {
  // Texts of a script that runs from the right bring an alignment of their own.
  const aligned = { textAlign: styles.identity.textAlign }
  const contacts = (
    <ContactList style={styles.contactList}>
      <ContactItems item={styles.contactItem} text={styles.contactText} />
    </ContactList>
  )
  return (
    <HeaderFrame style={styles.header}>
      <ProfilePicture />
      <View style={styles.title}>
        <View style={styles.identity}>
          <HeaderName style={{ ...aligned, ...styles.name }} />
          <HeaderHeadline style={aligned} />
        </View>
        {!contactListOutsideTitle && contacts}
      </View>
      {contactListOutsideTitle && contacts}
    </HeaderFrame>
  )
}
