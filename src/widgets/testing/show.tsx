/*
 * Mounts the given nodes in a new div of the page, inside the store, the theme and a form scope.
 * The values are in the store before the first render, where the form finds them as its initial
 * ones. What its fields store goes through the `store` thunk back into `printerConfig`, and
 * `stored` reads it from there for the test.
 */
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import type { Store as ReduxStore } from 'redux';
import { onTestFinished } from 'vitest';
import type { Values } from '../../lib/values';
import { getStore, LABEL_CONFIG_UPDATE } from '../../model/store';
import { FormScope } from '../form/FormScope';
import { formReducer } from '../form/formReducer';
import type { Form } from '../form/forms';
import { AppTheme } from '../theme/AppTheme';

/** Shows a part of a screen in the test's page. Its fields belong to a form, whose values are given first. */
export const show = (children: ReactNode, values: Values = {}) => {
  const store = getStore({ form: formReducer, frozen: true });
  const { labelConfig } = store.getState();
  store.dispatch(LABEL_CONFIG_UPDATE({ config: { ...labelConfig, printerConfig: values } }));
  /** Keeps its fields in the label's printer settings. */
  const form: Form = {
    name: 'test',
    initialValues: ({ labelConfig }) => labelConfig.printerConfig,
    store: (changes) => async (dispatch, getState) => {
      // Read when the thunk runs, not when the form is made: of two edits in a row the second then
      // merges over the first.
      const { labelConfig } = getState();
      const printerConfig: Values = { ...labelConfig.printerConfig, ...changes };
      dispatch(LABEL_CONFIG_UPDATE({ config: { ...labelConfig, printerConfig } }));
    },
  };
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => root.unmount());
  // Rendered before `show` returns, so that a test can query the page at once.
  flushSync(() =>
    root.render(
      <Provider store={store as unknown as ReduxStore}>
        <AppTheme>
          <FormScope form={form}>{children}</FormScope>
        </AppTheme>
      </Provider>,
    ),
  );
  return { store, stored: (name: string) => store.getState().labelConfig.printerConfig[name] };
};
