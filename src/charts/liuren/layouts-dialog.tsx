/** Lets the user choose among the layouts by their names. */
import { ChartRadio, ChartRadioGroup, showCentre } from '../../ui'
import { LayoutIcon } from '../frame'
import styles from './layouts-dialog.module.css'
import { LAYOUT_STYLES, LAYOUTS, type LiurenView } from './options'

export const LAYOUTS_ENTRY = {
  label: '切换排版',
  icon: <LayoutIcon />,
  onSelected: (view: LiurenView) =>
    void showCentre(close => (
      <div className={styles.dialog}>
        <h2 className={styles.title}>选择大六壬排盘样式</h2>
        <ChartRadioGroup
          initialValue={view.state.layoutIndex}
          onChanged={index => {
            view.setLayout(index)
            close()
          }}
        >
          {LAYOUT_STYLES.map((style, index) => (
            <ChartRadio key={style} value={index}>
              {LAYOUTS[style]}
            </ChartRadio>
          ))}
        </ChartRadioGroup>
      </div>
    )),
}
