import type { ComponentType } from 'react';
import { ReadOnlyForm, VariableForm } from '../../../dataentry/formView/VariableForm';
import { DATA_VIEW_DATA, DATA_VIEW_FORM, DATA_VIEW_READ_ONLY } from '../../../model/constants';
import { DataSetupView } from './DataSetupView';

interface DataTabView {
  /** The view's number in the window's state and in design files. */
  readonly index: number;
  readonly title: string;
  readonly description: string;
  readonly Content: ComponentType;
}

/** The ways to see a design's data, in the order of their menu. */
export const dataViews: readonly [DataTabView, ...DataTabView[]] = [
  {
    index: DATA_VIEW_DATA,
    title: 'Data',
    description: 'Data View is for importing data, creating variables, and selecting rows.',
    Content: DataSetupView,
  },
  {
    index: DATA_VIEW_FORM,
    title: 'Form',
    description: 'Form View is a simplified screen for manually entering data and printing custom labels.',
    Content: VariableForm,
  },
  {
    index: DATA_VIEW_READ_ONLY,
    title: 'R/O',
    description: 'Read Only View is for selecting imported data.',
    Content: ReadOnlyForm,
  },
];

export const dataViewOf = (index: number): DataTabView =>
  dataViews.find((view) => view.index === index) ?? dataViews[0];
