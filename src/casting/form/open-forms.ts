/**
 * The forms of the schools, one each. A form outlives its page while something in it is still to be cast: a look at
 * another page costs the user nothing.
 */
import { whenUserLeaves } from '../../servers'
import { Changing } from '../../ui'
import { BasePaipanInputWidgetState } from './form-state'
import type { PaipanSchool } from './school'

/** A school with a state of its own is made anew for each form. */
export type SchoolOfForm = PaipanSchool | (() => PaipanSchool)

export class OpenForms extends Changing {
  readonly #forms = new Map<SchoolOfForm, BasePaipanInputWidgetState>()

  static create(): OpenForms {
    const forms = new OpenForms()
    whenUserLeaves(() => forms.clear())
    return forms
  }

  of(school: SchoolOfForm): BasePaipanInputWidgetState {
    let form = this.#forms.get(school)
    if (!form) {
      form = new BasePaipanInputWidgetState(typeof school === 'function' ? school() : school)
      this.#forms.set(school, form)
    }
    return form
  }

  /** To be called with the form that a page shows; what it returns, when the page goes. */
  enter(school: SchoolOfForm, form: BasePaipanInputWidgetState): () => void {
    this.#forms.set(school, form)
    form.reopen()
    return () => {
      if (this.#forms.get(school) === form && !form.hasUncastEntries) this.#forms.delete(school)
    }
  }

  clear(): void {
    this.#forms.clear()
    this.changed()
  }
}
