/** Whether nothing on the page takes the keys. They are the label's, also while its field waits for a first letter. */
export const areKeysFree = (): boolean => {
  const { activeElement, body } = document;
  return activeElement === null || activeElement === body || activeElement.matches('[data-keys=label]');
};
