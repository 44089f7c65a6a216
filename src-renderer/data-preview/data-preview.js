window.pqHost.getAddress().then((address) => {
  const frame = document.querySelector("iframe");
  // Needs no translation, and says what kind of data it is.
  document.title = frame.title = address.slice(0, 60);
  frame.src = address;
});
