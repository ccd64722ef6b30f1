/** What the forms of characters and of groups have in common. */
import type { ReactNode } from 'react'
import { Ability } from '../../servers'
import { AvatarRow, Button, type ChosenAvatar, ColumnBlock, EnhancedTextField, Page, text } from '../../ui'
import { ChatGround } from '../pages/chat-ground'
import styles from './characters.module.css'

export function FormPage({ children }: { readonly children: ReactNode }) {
  return (
    <Page>
      <ChatGround picture={false}>
        <div className={styles.form}>{children}</div>
      </ChatGround>
    </Page>
  )
}

/** Pictures are for signed-in users: the server keeps them. */
export function NameCard(props: {
  readonly name: string
  readonly onName: (name: string) => void
  readonly avatar: ChosenAvatar
  readonly own: ChosenAvatar
  readonly onAvatar: (avatar: ChosenAvatar) => void
}) {
  const name = (
    <EnhancedTextField
      key="name"
      labelText={text('room-name')}
      hintText={text('required')}
      value={props.name}
      onChanged={props.onName}
      maxLength={50}
      maxLines={1}
      textAlign="end"
    />
  )
  const avatar = (
    <AvatarRow key="avatar" usage="room" avatar={props.avatar} own={props.own} onChange={props.onAvatar} />
  )
  return <ColumnBlock>{Ability.isUserLogon() ? [name, avatar] : [name]}</ColumnBlock>
}

export function SaveButton(props: {
  readonly title: string
  readonly disabled: boolean
  readonly onPressed: () => void
}) {
  return (
    <div className={styles.save}>
      <Button {...props} />
    </div>
  )
}
