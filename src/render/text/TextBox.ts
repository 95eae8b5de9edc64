import { classRegistry, Textbox } from 'fabric';
import '../fabricSetup';

/** A wrapping text box that remembers the width it was asked to take; a long word makes it wider. */
export class TextBox extends Textbox {
  declare askedWidth?: number;

  override set(key: string | object, value?: unknown): this {
    const width = key === 'width' ? value : (key as { width?: unknown }).width;
    if (typeof width === 'number') this.askedWidth = width;
    return super.set(key, value);
  }
}
classRegistry.setClass(TextBox, 'textbox');
