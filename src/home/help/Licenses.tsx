const Licenses = () => null;
export default Licenses;
