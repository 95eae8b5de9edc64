/*
 * Puts together the part of the print panel for printing on pages: the fill order, the drawn page
 * with its layout in a popup, the labels to skip and the alignment lines. It takes its data from
 * the app store: printValues gives the fields and the geometry, labelsToPrint the number of
 * labels, and both go to SheetDisplay. Without a printer, or in a mode that doesn't print on
 * pages, it renders nothing.
 */
import { selectLabelTab } from '../../actions/window/tabs';
import { MOCK_MODE_BATCH_PDF, SHEET_PRINT_DEBUG, SHEET_PRINT_SKIP } from '../../model/constants';
import { isOnPages, isPreviewPrinter } from '../../model/labelForPrinter';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { IntegerField } from '../../widgets/IntegerField';
import { OrvPopper } from '../../widgets/OrvPopper';
import { outputMode } from '../output/outputMode';
import { printValues } from '../printValues';
import { renderCheckbox } from '../renderCheckbox';
import { FillOrder } from './FillOrder';
import { labelsToPrint } from './labelsToPrint';
import { PageLayout } from './PageLayout';
import { SheetDisplay } from './SheetDisplay';
import styles from './sheet.module.css';

/** How labels lie on pages, with the page before one's eyes. */
export const SheetSection = () => {
  const { dispatch } = useAppStore();
  const mode = useAppState(outputMode);
  const printer = useAppState(({ selectedPrinter }) => selectedPrinter);
  const labelConfig = useAppState((state) => state.labelConfig);
  const copies = useAppState(labelsToPrint);
  const { fields, sheet, label, numberLabelsPerPage } = useAppState(printValues);
  // The hooks stand above this return because React needs the same hooks in the same order on each
  // render.
  if (!printer || !isOnPages(mode)) return null;
  const { metric } = labelConfig;
  // `copies` follows the spread, so the total replaces a field of that name: 3 rows with 2 copies
  // and 2 sets give 12. The skip field needs more than one place per page, and its limit is one
  // below their number, such as 29 of 30, so that a place is left to print on.
  return (
    <>
      <FillOrder />
      <OrvPopper
        on={['hover', 'click']}
        hoverable
        flowing
        style={{ maxWidth: 'none' }}
        content={<PageLayout />}
      >
        <div>
          <SheetDisplay
            sheet={sheet}
            label={label}
            initialValues={{ ...fields, copies }}
            isMetric={metric}
            labelConfig={labelConfig}
            numberLabelsPerPage={numberLabelsPerPage}
            selectLabelTab={() => dispatch(selectLabelTab())}
            opens="Page Layout"
          />
        </div>
      </OrvPopper>
      {mode !== MOCK_MODE_BATCH_PDF && (numberLabelsPerPage ?? 0) > 1 && (
        <IntegerField
          name={SHEET_PRINT_SKIP}
          leftLabel="Skip Labels"
          helpText="Skip missing labels from a sheet."
          placeholder="None"
          maxInt={numberLabelsPerPage! - 1}
        />
      )}
      {isPreviewPrinter(printer.id) && <AlignmentLines isMetric={metric} />}
    </>
  );
};

/**
 * A component of its own, since useField is a hook and could not be called behind the condition in
 * SheetSection.
 */
const AlignmentLines = ({ isMetric }: { isMetric: boolean }) =>
  renderCheckbox(useField(SHEET_PRINT_DEBUG), {
    label: 'Page Alignment Lines',
    popoverContent: (
      <>
        <p className={styles.paragraph}>
          Print dotted lines to help align labels. A gray grid is printed every {isMetric ? '1 cm' : '1 in'}.
          Left and top margins are printed in red.
        </p>
        <p className={styles.tip}>
          Tip: Adjust <b>Page Scaling</b> to ensure that the printed grid matches a physical{' '}
          {isMetric ? 'centimeter' : 'inch'} ruler.
        </p>
      </>
    ),
  });
