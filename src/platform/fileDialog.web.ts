/** The browser's own dialog; null when the member closes it. It refuses unless a press led here. */
export async function chooseFiles(types: readonly string[], multiple: boolean): Promise<File[] | null> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = types.includes('*/*') ? '' : types.join(',');
  input.multiple = multiple;
  input.hidden = true;
  document.body.append(input);
  try {
    return await new Promise((resolve) => {
      input.addEventListener('change', () => resolve(Array.from(input.files ?? [])));
      input.addEventListener('cancel', () => resolve(null));
      // Where `click` would do nothing and leave the caller waiting, this throws.
      input.showPicker();
    });
  } finally {
    input.remove();
  }
}
