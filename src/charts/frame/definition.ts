/** What sets one school's chart view apart from the others: the data that the shared frame is set up with. */
import type { ComponentType, ReactNode } from 'react'
import type { PreferenceOf } from '../../local'
import type { Note, NoteText, School } from '../../notes'
import type { BaseNoteWidgetState } from './base-note-widget-state'

/** A preference that can keep an option of a board. */
export type SwitchKey = PreferenceOf<'boolean'>

/**
 * `Chart` is what the school casts and its board draws. `Switch` names the view's options that are on or off.
 * `Choices` is what the user has chosen on the board, for as long as it is open.
 */
export interface ChartViewDefinition<
  Chart = unknown,
  Switch extends SwitchKey = never,
  Choices extends object = object,
> {
  readonly school: School
  readonly pageTitle: string | ((view: BaseNoteWidgetState<Chart, Switch, Choices>) => ReactNode)

  /**
   * Casts the chart that the note tells of, and changes nothing. It throws when the note lacks what a chart needs;
   * then one line stands in the board's place. It runs when the view opens and at each `resetPaipan`.
   */
  readonly cast: (note: Note, options: CastOptions<Choices>) => Chart
  readonly Board: ComponentType<BoardProps<Chart, Switch, Choices>>

  /** The options by the preferences that keep them, with their first values. */
  readonly switches: Readonly<Record<Switch, boolean>>
  /** What is chosen when the view opens. */
  readonly choices?: () => Choices
  /** The layouts of the board, and the preference that keeps the index of the chosen one. */
  readonly layoutKey?: PreferenceOf<'integer'>
  readonly layoutStyles?: readonly string[]

  /** The tabs in their order. The board stands above them, unless it is the page of one of them. */
  readonly tabs: (
    state: ChartViewState<Chart, Switch, Choices>,
  ) => readonly ChartTab<Chart, Switch, Choices>[]
  /** The option that shows the tabs; without one they are always shown. */
  readonly helpViewKey?: Switch
  /** Stands at the end of the tab bar, which is otherwise left out for a single tab. */
  readonly TabBarEnd?: ComponentType<{ readonly view: BaseNoteWidgetState<Chart, Switch, Choices> }>

  readonly menu: readonly MenuEntry<Chart, Switch, Choices>[]
  /** The texts that the user writes, in the order of the notes page. */
  readonly texts: readonly NoteText[]
  /** Milliseconds from the opening to the first save, for a board that takes long to draw. */
  readonly firstSaveAfter?: number
  /** Pictures of the board end with the product's name. */
  readonly hasWatermark?: boolean
  /** Where a board without tabs stays narrower than a wide screen: its width in pixels. */
  readonly widthAlone?: number
}

export interface CastOptions<Choices extends object = object> {
  /** The hour from 23:00 belongs to the day that ends, not to the next one. */
  readonly lateHourStaysToday: boolean
  readonly choices: Choices
}

export interface ChartViewState<
  Chart = unknown,
  Switch extends SwitchKey = never,
  Choices extends object = object,
> {
  /** Nothing when the note cannot be cast. Each cast gives another object. */
  readonly chart: Chart | undefined
  readonly switches: Readonly<Record<Switch, boolean>>
  readonly choices: Choices
  readonly layoutIndex: number
}

/** What the board and the pages are given. They are drawn again only when one of these changes. */
export interface BoardProps<
  Chart = unknown,
  Switch extends SwitchKey = never,
  Choices extends object = object,
> extends ChartViewState<Chart, Switch, Choices> {
  readonly chart: Chart
  /** Changes options and choices, steps through time, and knows the note. */
  readonly view: BaseNoteWidgetState<Chart, Switch, Choices>
}

export interface ChartTab<Chart, Switch extends SwitchKey, Choices extends object> {
  readonly title: string
  /** notes: the texts that the user writes. board: the board itself. */
  readonly page: 'notes' | 'board' | ComponentType<BoardProps<Chart, Switch, Choices>>
  /** While this page is shown, the share button takes its picture and not the board's. */
  readonly hasPicture?: boolean
}

/** An entry turns an option on and off, copies a text, or does something of its own. */
export type MenuEntry<Chart, Switch extends SwitchKey, Choices extends object> = {
  readonly label: string | ((state: ChartViewState<Chart, Switch, Choices>) => string)
  readonly isShown?: (state: ChartViewState<Chart, Switch, Choices>) => boolean
} & (
  | {
      readonly turns: Switch
      /** Ticked while the option is off. */
      readonly isInverted?: boolean
    }
  | { readonly copies: (chart: Chart, note: Note, state: ChartViewState<Chart, Switch, Choices>) => string }
  | {
      readonly icon: ReactNode
      readonly onSelected: (view: BaseNoteWidgetState<Chart, Switch, Choices>) => void
    }
)
