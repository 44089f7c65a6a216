/** Whether text of the page is selected, which Ctrl+C then copies. What was selected in a field ends with its focus. */
export function hasSelectedText(): boolean {
  const selection = getSelection();
  // The browser goes on telling the text of a field that was left, though nothing shows it.
  return Boolean(selection && !selection.isCollapsed && String(selection).trim());
}
