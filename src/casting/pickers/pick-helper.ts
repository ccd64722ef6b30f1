/** All pickers of the chart half under one name. */
import { showLunarDatePicker } from './lunar-date-picker'
import { openModalPicker } from './modal-picker'
import { openDiZhiPicker, openGanZhiPicker } from './stem-branch-pickers'

export const PickHelper = {
  openDateTimePicker: showLunarDatePicker,
  openGanZhiPicker,
  openDiZhiPicker,
  openModalPicker,
}
