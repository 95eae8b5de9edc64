import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import type { Store as ReduxStore } from 'redux';
import type { Store } from '../../model/store';
import { AppTheme } from '../../widgets/theme/AppTheme';

/** What every screen of a window stands in: the window's state and the application's look. */
export const Root = ({ store, children }: { store: Store; children: ReactNode }) => (
  <Provider store={store as unknown as ReduxStore}>
    <AppTheme>{children}</AppTheme>
  </Provider>
);
