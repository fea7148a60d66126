import type { ReactNode } from 'react'
import type { ResumeDocument } from '@/web/model/resume/document'
import { View, type ViewProps } from '@/web/resume-renderer/drawing/primitives'
import type { Style, StyleList } from '@/web/resume-renderer/drawing/style'
import { nodeKeys, type SemanticNodeKey } from '@/web/resume-renderer/semantic/node'
import { isPresentText } from '@/web/resume-renderer/semantic/shown-content'
import { SemanticIcon, SemanticLink, SemanticText } from './primitives'
import { useRender } from './render-context'
import { boxFlow, CurrentNodeProvider, useSemanticResolver } from './semantic-runtime'
import { usePageNodeKey } from './template-context'

export function useHeaderKey(): SemanticNodeKey {
  return nodeKeys.header(nodeKeys.region(usePageNodeKey(), 'header'))
}

/** Around all that a template draws of the header. */
export function HeaderFrame({ style, children }: ViewProps) {
  const tree = useSemanticResolver()
  const region = nodeKeys.region(usePageNodeKey(), 'header')
  const key = nodeKeys.header(region)
  if (!tree.isNodeVisible(key)) return null
  const presentation = tree.resolveNode(key)
  return (
    <CurrentNodeProvider nodeKey={key}>
      <View
        {...boxFlow({ ...tree.resolveNode(region), ...presentation })}
        data-resume-node={key}
        style={[style, tree.resolveNode(region).style, presentation.style]}
      >
        {children}
      </View>
    </CurrentNodeProvider>
  )
}

export function HeaderName({ style }: { style?: StyleList }) {
  const { name } = useRender().basics
  const key = nodeKeys.headerPart(useHeaderKey(), 'name')
  return (
    name && (
      <SemanticText variant="heading" nodeKey={key} style={style}>
        {name}
      </SemanticText>
    )
  )
}

export function HeaderHeadline({ style }: { style?: StyleList }) {
  const { headline } = useRender().basics
  const key = nodeKeys.headerPart(useHeaderKey(), 'headline')
  return (
    headline && (
      <SemanticText nodeKey={key} style={style}>
        {headline}
      </SemanticText>
    )
  )
}

type ContactName = 'email' | 'phone' | 'location' | 'website' | 'custom'

interface Contact {
  name: ContactName
  id?: string
  icon: string
  text: string
  link?: string
}

function contactsOf({ basics }: Pick<ResumeDocument, 'basics'>): Contact[] {
  const { email, phone, location, website } = basics
  const label = isPresentText(website.label) ? website.label.trim() : website.url
  return [
    { name: 'email', icon: 'envelope', text: email, link: `mailto:${email}` },
    { name: 'phone', icon: 'phone', text: phone, link: `tel:${phone.replaceAll(/\s/g, '')}` },
    { name: 'location', icon: 'map-pin', text: location },
    { name: 'website', icon: 'globe', text: label, link: website.url },
    ...basics.customFields.map(({ id, icon, text, link }) => ({
      name: 'custom' as const,
      id,
      icon,
      text,
      link: link.trim(),
    })),
  ]
}

interface ContactStyles {
  item: Style
  text?: Style
  iconColor?: string
  /** Around each item, for templates that set them apart by rules. */
  cell?: Style
}

interface ContactItemsProps extends ContactStyles {
  /** Only these, in this order; all of them without it. */
  names?: readonly ContactName[]
  emailIcon?: string
}

/** The ways to reach the author, as many as the tree holds. */
export function ContactItems({ names, emailIcon, ...styles }: ContactItemsProps) {
  const render = useRender()
  const tree = useSemanticResolver()
  const list = nodeKeys.contactList(useHeaderKey())
  const contacts = contactsOf(render)
  const listed = names
    ? names.flatMap((name) => contacts.filter((contact) => contact.name === name))
    : contacts
  const entries = listed.map((contact) => {
    const nodeKey = nodeKeys.contactItem(list, contact.name, contact.id)
    return { nodeKey, value: { contact, nodeKey } }
  })
  const shown = tree.orderByRenderedKeys(entries)
  return shown.map(({ contact, nodeKey }) => (
    <ContactItem
      key={nodeKey}
      nodeKey={nodeKey}
      contact={emailIcon && contact.name === 'email' ? { ...contact, icon: emailIcon } : contact}
      cell={styles.cell}
      item={styles.item}
      text={styles.text}
      iconColor={styles.iconColor}
    />
  ))
}

interface ContactItemProps extends ContactStyles {
  nodeKey: SemanticNodeKey
  contact: Contact
}

function ContactItem({ nodeKey, contact, item, text, iconColor, cell }: ContactItemProps) {
  const { direction, rtl } = useRender()
  const content = [
    <SemanticIcon
      key="icon"
      nodeKey={nodeKeys.icon(nodeKey, 'contact')}
      name={contact.icon}
      color={iconColor}
    />,
    <SemanticText
      key="text"
      nodeKey={nodeKeys.field(nodeKey, contact.name)}
      style={[{ flex: 1 }, contact.link ? direction.latin : null, text]}
    >
      {contact.text}
    </SemanticText>,
  ]
  if (rtl) content.reverse()
  const key = cell ? nodeKeys.templatePart(nodeKey, 'contact-item-content') : nodeKey
  const drawn = contact.link ? (
    <SemanticLink nodeKey={key} src={contact.link} style={item}>
      {content}
    </SemanticLink>
  ) : (
    <NodeBox nodeKey={key} style={item}>
      {content}
    </NodeBox>
  )
  return cell ? (
    <NodeBox nodeKey={nodeKey} style={cell}>
      {drawn}
    </NodeBox>
  ) : (
    drawn
  )
}

interface NodeBoxProps {
  nodeKey: SemanticNodeKey
  style?: StyleList
  children?: ReactNode
}

function NodeBox({ nodeKey, style, children }: NodeBoxProps) {
  const tree = useSemanticResolver()
  if (!tree.isNodeVisible(nodeKey)) return null
  const presentation = tree.resolveNode(nodeKey)
  return (
    <View {...boxFlow(presentation)} style={[style, presentation.style]}>
      {children}
    </View>
  )
}

export function ContactList({ style, children }: Omit<NodeBoxProps, 'nodeKey'>) {
  return (
    <NodeBox nodeKey={nodeKeys.contactList(useHeaderKey())} style={style}>
      {children}
    </NodeBox>
  )
}
