import type { FunctionComponent } from 'react'
import type { ResumeItemOf, ResumeSectionType } from '@/web/model/resume/items'
import { View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import { isPresentText, type PrintedSection } from '@/web/resume-renderer/semantic/shown-content'
import {
  CombinedText,
  EndText,
  Entry,
  InlineItemHeader,
  ItemHeader,
  ItemHeaderRow,
  ItemTitle,
  SplitRow,
  useInlineItemHeader,
} from './item-parts'
import { LevelIndicator } from './LevelIndicator'
import { FieldText, SemanticIcon, SemanticLink } from './primitives'
import { useRender } from './render-context'
import { RichTextField } from './RichTextField'
import { useCurrentNodeKey } from './semantic-runtime'
import { useTemplateContext, useTemplateStyles } from './template-context'

interface ItemProps<Type extends ResumeSectionType> {
  item: ResumeItemOf<Type>
  section: PrintedSection
}

/** What each kind of entry shows; blank fields have no node and leave no trace. */
export const itemContents: { [Type in ResumeSectionType]: FunctionComponent<ItemProps<Type>> } = {
  summary: ({ item }) => <RichTextField field="content" html={item.content} />,

  'cover-letter': ({ item }) => (
    <>
      <RichTextField field="recipient" html={item.recipient} />
      <RichTextField field="content" html={item.content} />
    </>
  ),

  profiles: ({ item }) => (
    <>
      <TitleWithIcon field="network" title={item.network} icon={item} />
      <ProfileLink url={item.website.url} username={item.username} />
    </>
  ),

  experience: ExperienceItem,

  education: EducationItem,

  projects: ({ item }) => (
    <Entry
      item={item}
      header={
        <ItemHeaderRow
          start={
            <ItemTitle field="name" website={item.website}>
              {item.name}
            </ItemTitle>
          }
          end={<EndText field="period">{item.period}</EndText>}
        />
      }
    />
  ),

  skills: SkillItem,

  languages: ({ item, section }) => (
    <>
      <ItemHeader>
        <View style={section.columns > 1 && { flexGrow: 1 }}>
          <FieldText field="language" variant="bold">
            {item.language}
          </FieldText>
          <FieldText field="fluency">{item.fluency}</FieldText>
        </View>
      </ItemHeader>
      <LevelIndicator level={item.level} />
    </>
  ),

  interests: ({ item }) => (
    <>
      <TitleWithIcon field="name" title={item.name} icon={item} />
      <FieldText field="keywords" variant="small">
        {item.keywords.join(', ')}
      </FieldText>
    </>
  ),

  awards: ({ item }) => <DatedItem item={item} by="awarder" byText={item.awarder} plain />,
  certifications: ({ item }) => <DatedItem item={item} by="issuer" byText={item.issuer} />,
  publications: ({ item }) => <DatedItem item={item} by="publisher" byText={item.publisher} />,
  volunteer: VolunteerItem,

  references: ReferenceItem,
}

function ReferenceItem({ item }: ItemProps<'references'>) {
  const { direction } = useRender()
  const header = (
    <>
      <ItemTitle field="name" website={item.website}>
        {item.name}
      </ItemTitle>
      <FieldText field="position">{item.position}</FieldText>
      <FieldText field="phone" style={direction.latin}>
        {item.phone}
      </FieldText>
    </>
  )
  return <Entry item={item} header={header} />
}

interface TitleWithIconProps {
  field: string
  title: string
  icon: { icon: string; iconColor: string }
}

function TitleWithIcon({ field, title, icon }: TitleWithIconProps) {
  const { inline } = useTemplateStyles()
  const header = nodeKeys.itemHeader(useCurrentNodeKey())
  return (
    <ItemHeader>
      <View wrap={false} style={inline}>
        <SemanticIcon
          nodeKey={nodeKeys.icon(header, 'item')}
          name={icon.icon}
          color={icon.iconColor}
        />
        <FieldText field={field} variant="bold" style={{ flex: 1 }}>
          {title}
        </FieldText>
      </View>
    </ItemHeader>
  )
}

function ProfileLink({ url, username }: { url: string; username: string }) {
  const key = nodeKeys.link(useCurrentNodeKey(), 'profile')
  return (
    <SemanticLink nodeKey={key} src={url}>
      <FieldText field="username">{username}</FieldText>
    </SemanticLink>
  )
}

/** The period stands in the first line, unless the place is there. */
function ExperienceItem({ item }: ItemProps<'experience'>) {
  const isInline = useInlineItemHeader()
  const title = (
    <ItemTitle field="company" website={item.website}>
      {item.company}
    </ItemTitle>
  )
  const period = <EndText field="period">{item.period}</EndText>
  const position = { field: 'position', value: item.position }
  const hasPlace = isPresentText(item.location)
  const header = isInline ? (
    <InlineItemHeader
      leading={
        (isPresentText(item.position) || hasPlace) && (
          <CombinedText
            separator=" "
            runs={[position, { field: 'location', value: item.location, prefix: '(', suffix: ')' }]}
          />
        )
      }
      middle={title}
      trailing={period}
    />
  ) : (
    <>
      <SplitRow
        start={title}
        end={hasPlace ? <EndText field="location">{item.location}</EndText> : period}
      />
      <SplitRow
        start={
          isPresentText(item.position) && <FieldText field="position">{item.position}</FieldText>
        }
        end={hasPlace && isPresentText(item.period) && period}
      />
    </>
  )
  return <Entry item={item} header={header} />
}

/** Degree and grade come before place and period, which move down a line for them. */
function EducationItem({ item }: ItemProps<'education'>) {
  const isInline = useInlineItemHeader()
  const { alignEnd } = useTemplateStyles()
  const { area, degree, grade, location, period } = item
  const title = (
    <ItemTitle field="school" website={item.website}>
      {item.school}
    </ItemTitle>
  )
  if (isInline) {
    const header = (
      <InlineItemHeader
        leading={
          (isPresentText(area) || isPresentText(degree)) && (
            <CombinedText
              separator=" "
              runs={[
                { field: 'area', value: area },
                { field: 'degree', value: degree, prefix: '(', suffix: ')' },
              ]}
            />
          )
        }
        middle={title}
        trailing={<EndText field="period">{period}</EndText>}
      />
    )
    const gradeRow = (
      <CombinedText
        runs={[
          { field: 'grade', value: grade },
          { field: 'location', value: location },
        ]}
      />
    )
    return <Entry item={item} header={header} afterHeader={gradeRow} />
  }

  const ends = [
    [
      { field: 'degree', value: degree },
      { field: 'grade', value: grade },
    ],
    [
      { field: 'location', value: location },
      { field: 'period', value: period },
    ],
  ]
    .filter((runs) => runs.some(({ value }) => isPresentText(value)))
    .map((runs) => <CombinedText key={runs[0]?.field} runs={runs} style={alignEnd} />)
  const header = (
    <>
      <SplitRow start={title} end={ends[0]} />
      <SplitRow
        start={isPresentText(area) && <FieldText field="area">{area}</FieldText>}
        end={ends[1]}
      />
    </>
  )
  return <Entry item={item} header={header} />
}

function VolunteerItem({ item }: ItemProps<'volunteer'>) {
  const isInline = useInlineItemHeader()
  const title = (
    <ItemTitle field="organization" website={item.website}>
      {item.organization}
    </ItemTitle>
  )
  const period = <EndText field="period">{item.period}</EndText>
  const location = isPresentText(item.location) && (
    <FieldText field="location">{item.location}</FieldText>
  )
  const header = isInline ? (
    <InlineItemHeader leading={location} middle={title} trailing={period} />
  ) : (
    <>
      <SplitRow start={title} end={period} />
      {location}
    </>
  )
  return <Entry item={item} header={header} />
}

interface DatedItemProps {
  item: ResumeItemOf<'awards' | 'certifications' | 'publications'>
  /** The field of who gave or published it. */
  by: string
  byText: string
  /** Awards keep to one line, with a title that isn't bold. */
  plain?: boolean
}

function DatedItem({ item, by, byText, plain = false }: DatedItemProps) {
  const { direction } = useRender()
  const header = (
    <>
      <ItemHeaderRow
        style={plain && { ...direction.row, justifyContent: 'space-between' }}
        start={
          <ItemTitle field="title" website={item.website} bold={!plain}>
            {item.title}
          </ItemTitle>
        }
        end={<EndText field="date">{item.date}</EndText>}
      />
      <FieldText field={by}>{byText}</FieldText>
    </>
  )
  return <Entry item={item} header={header} />
}

function SkillItem({ item, section }: ItemProps<'skills'>) {
  const { skillLevelAfterName } = useTemplateContext().manifest
  const isInline = section.layout === 'inline'
  const level = <LevelIndicator level={item.level} isInline={isInline} />
  const keywords =
    section.keywordLayout === 'list'
      ? item.keywords.map((keyword) => `• ${keyword}`).join('\n')
      : item.keywords.join(', ')
  const lead = (
    <>
      <TitleWithIcon field="name" title={item.name} icon={item} />
      {skillLevelAfterName && level}
    </>
  )
  return (
    <>
      {isInline ? <View style={{ flexShrink: 0, maxWidth: '50%' }}>{lead}</View> : lead}
      <View style={isInline ? { flex: 1 } : { flexGrow: section.columns > 1 ? 1 : 0 }}>
        <FieldText field="proficiency">{item.proficiency}</FieldText>
        <FieldText field="keywords" variant="small">
          {keywords}
        </FieldText>
        {!skillLevelAfterName && isInline && level}
      </View>
      {!skillLevelAfterName && !isInline && level}
    </>
  )
}

/** In the inline layout a skill's fields stand beside its name. */
export function skillItemStyle(
  { layout }: PrintedSection,
  { proficiency, level, keywords }: ResumeItemOf<'skills'>,
  row: Style,
): Style {
  if (layout !== 'inline') return {}
  const details = [isPresentText(proficiency), level > 0, keywords.length > 0].filter(Boolean)
  return { ...row, alignItems: details.length === 1 ? 'center' : 'flex-start', columnGap: 8 }
}
