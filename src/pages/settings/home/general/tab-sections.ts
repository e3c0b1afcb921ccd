import type { ShowTabsSections } from '../../../../services/settings';
import type { TabKey } from '../../../../services/tabs';

/** As many buttons as a thumb can tell apart. */
const most = 5;

/** After a section was switched: the first others, in tab order, make room for it. */
export function withRoomFor(section: TabKey, sections: ShowTabsSections): ShowTabsSections {
  const result = { ...sections };
  let shown = Object.values(result).filter(Boolean).length;
  for (const key of Object.keys(result) as TabKey[]) {
    if (shown <= most) break;
    if (key === section || !result[key]) continue;
    result[key] = false;
    shown--;
  }
  return result;
}
