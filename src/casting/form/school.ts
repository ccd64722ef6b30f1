/**
 * What makes the common input form the form of one school: its ways to enter a moment, its options, its button and
 * its hooks, all data. A school with a state of its own (thrown coins, a recording) makes this record anew for each
 * form and lets the record's views and hooks share that state; `form.update` draws it.
 */
import type { ComponentType } from 'react'
import type { CivilTime } from '../../calendar'
import type { PreferenceOf } from '../../local'
import type { SCHOOLS, School } from '../../notes'
import type { BasePaipanInputWidgetState } from './form-state'

export interface FormProps {
  readonly form: BasePaipanInputWidgetState
}

type SharedFacts = 'isNatalChart' | 'sunDateCityKey' | 'groupSelectedItemKey' | 'usageEvent'

export interface PaipanSchool extends Pick<(typeof SCHOOLS)[School], SharedFacts> {
  /** The first one is shown at the start; a single one needs no tab row. */
  readonly PaiPan_Methods: readonly PaipanMethodTab[]
  /** Below the rows of the method. */
  readonly buildOptionsAreaView: ComponentType<FormProps>
  /** Below the card. */
  readonly getPaipanButtonView: ComponentType<FormProps>
  /** Called at the start, before the first moment is set, and whenever a chart has been closed again. */
  readonly initData?: (form: BasePaipanInputWidgetState) => void
  /** Called after each new moment. */
  readonly resetPrivateData?: (form: BasePaipanInputWidgetState) => void
  /** Called when a tab is tapped, the present one too. */
  readonly onMethodChosen?: (form: BasePaipanInputWidgetState) => void
}

/** One way to enter a moment. */
export interface PaipanMethodTab {
  readonly tabName: string
  /** The chart type for a solar date and, when the method has date rows, that for a lunar one. */
  readonly paipanTypes: readonly [solar: number, lunar?: number]
  readonly buildView: ComponentType<FormProps>
  /** The moment that the method still holds when it is chosen again; without one, it opens with the present. */
  readonly heldMoment?: () => CivilTime | undefined
  /** The chart is cast for the place that the form shows. */
  readonly keepsPlace?: boolean
  /** There is no cast without a live number. */
  readonly needsLiveNumber?: boolean
  /** A natal form asks for a question all the same, for a moment that is drawn belongs to nobody. */
  readonly asksQuestion?: boolean
}

/** A choice between a few rules, remembered in the preferences. */
export interface SchoolOption {
  readonly label?: string
  readonly choices: readonly string[]
  readonly preference: PreferenceOf<'integer'>
  /** The note's member that takes the rule into the chart; without one the engine reads the preference. */
  readonly field?: 'LiuRenGuirenType' | 'LiuRenShehaiType'
}

/** The rule in words. Of two, every number above 0 means the second; of more, an unknown number means the first. */
export function choiceText({ choices }: SchoolOption, value: number): string {
  return (choices.length === 2 ? choices[value < 1 ? 0 : 1] : choices[value]) ?? choices[0]!
}
