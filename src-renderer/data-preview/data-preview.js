window.pqHost.getAddress().then((address) => {
  document.querySelector("iframe").src = address;
});
