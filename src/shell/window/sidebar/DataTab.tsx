import { useAppState } from '../../../widgets/appStore';
import { dataViewOf } from './dataViews';

/** The Data tab, in the view that the user has chosen. */
export const DataTab = () => {
  const { Content } = dataViewOf(useAppState(({ ui }) => ui.dataTabIndex));
  return <Content />;
};
