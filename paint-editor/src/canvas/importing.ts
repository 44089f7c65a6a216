/** True while a costume is being opened: the drawing is not that of the costume then, and no edit may be stored. */
export const importing = { current: false };
