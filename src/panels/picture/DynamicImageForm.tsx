/*
 * Edits the source text of a picture and, below it, the picture's tones and place. The text can be
 * typed, with variables put in, or taken from a file dialog; both ways end in the same `text`
 * setting, which Show File then reads. Focus and blur of the field tell the store when editing of
 * the object begins and ends, so the two requests belong together. Refresh is an order to the
 * store and changes no setting here.
 */
import { ArrowDownToLine, FolderOpen, RotateCw } from 'lucide-react';
import { requestObjectRefresh } from '../../actions/objects/objectRefresh';
import { requestObjectEdit } from '../../actions/objects/textEditing';
import { useAppStore } from '../../widgets/appStore';
import { ControlRow, RowButton } from '../../widgets/ControlRow';
import { useField } from '../../widgets/form/FormScope';
import { LargeValueField } from '../../widgets/LargeValueField';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { ObjectFormProps } from '../objectPanel';
import { useVariableInsertions } from '../useVariableInsertions';
import { chooseImages, tryShowFileAtPath } from './imageFiles';
import { PicturePlace } from './PicturePlace';
import { PictureTones } from './PictureTones';
import styles from './picture.module.css';

/**
 * Stands outside the component because it depends on no props. Braces and angle brackets are
 * written as strings, since JSX would otherwise read them as code or elements; the no-break spaces
 * keep the last two examples from wrapping there.
 */
const examples = (
  <div className={styles.examples}>
    Examples:
    <ul>
      <li>C:\path\to\myImage.png</li>
      <li>~/Documents/images/logo.jpg</li>
      <li>images/{'{PROD_IMG}'}.png</li>
      <li>https://example.com/logo.png</li>
      <li>{'<svg width\u00a0...'}</li>
      <li>{'data:image\u00a0...'}</li>
    </ul>
  </div>
);

/** Where a picture comes from for each row, and how it is drawn. */
export const DynamicImageForm = ({ object, config, change }: ObjectFormProps) => {
  const { dispatch } = useAppStore();
  const variables = useVariableInsertions();
  // The same setting as `config.text`, in the shape that the large field takes.
  const source = useField('text');
  // One file at most, as `multiple` isn't asked for; `pdf` adds that type to the pictures in the
  // dialog's filter.
  const choose = async () => {
    const [path] = await chooseImages({
      title: 'Choose Image',
      message: 'Select a path to an image for reference in this document.',
      pdf: true,
    });
    // A cancelled or failed dialog gives an empty list, so `path` is undefined and the present
    // source stays.
    if (path) change('text', path);
  };
  return (
    <>
      <OrvPopper content={examples}>
        <div>
          <LargeValueField
            field={source}
            variables={variables}
            description="Source"
            onFocus={() => void dispatch(requestObjectEdit(object.id, true))}
            onBlur={() => void dispatch(requestObjectEdit(object.id, false))}
          />
        </div>
      </OrvPopper>
      <ControlRow name="File">
        <OrvPopper
          position="bottom left"
          content="Select an image path. For best results, edit the absolute path to be relative to the saved design document."
        >
          <RowButton icon={ArrowDownToLine} name="Choose" onClick={choose} />
        </OrvPopper>
        <OrvPopper position="bottom left" content="Show File">
          <RowButton
            icon={FolderOpen}
            name="Show File"
            onClick={() => tryShowFileAtPath(config.text ?? '')}
          />
        </OrvPopper>
        <OrvPopper position="bottom left" content="Refresh">
          <RowButton
            icon={RotateCw}
            name="Refresh"
            onClick={() => dispatch(requestObjectRefresh(object.id))}
          />
        </OrvPopper>
      </ControlRow>
      <PictureTones config={config} change={change} />
      <PicturePlace isLoaded config={config} change={change} />
    </>
  );
};
